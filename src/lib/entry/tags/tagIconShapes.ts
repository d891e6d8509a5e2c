/**
 * The pictograms that a tag can carry, in the order in which they are offered. Journals and backups
 * hold their keys: a key never changes and never goes.
 */
import { ICON_PATHS } from '#lib/shell/icons/iconPaths.ts';
import { box, dot, path, ring } from '#lib/shell/icons/shapes.ts';

// What several of them share

const face = ring(12, 12, 9) + path('M9 9.3v.8M15 9.3v.8');
/**
 * The outline starts at (7, 15.5) and its three arcs end at (17, 15.5). There is no closing z, so
 * the underside stays open between these points. Both icons built on it use that room: the drops
 * of 'cloud-rain' begin at 17.5 and 18.5, below the gap, and the bolt of 'cloud-lightning' runs
 * from 11.5 down to 20.5, straight through it. A closed path would put a line across the bolt. The
 * first arc has to span about 8.02 with a radius of 4, so SVG enlarges that radius slightly.
 * 'cloud-off' has a path of its own and doesn't follow changes made here.
 */
const cloud = path('M7 15.5a4 4 0 0 1-.6-8 5.8 5.8 0 0 1 11-.1 4.1 4.1 0 0 1-.4 8.1');
/**
 * The body reaches from 2.5 to 18.5 across and from 7 to 17 down, so its middle is (10.5, 12) and
 * not the middle of the 24-unit grid. Whatever is put inside has to be centred on 10.5, as the
 * exclamation mark of 'battery-warning' is, with its stroke and its dot both at x 10.5. The short
 * stroke at 21.5 is the terminal; it runs from 10.5 to 13.5, which centres it on the height of the
 * body. 'battery-low' adds a single bar at x 6.3 with that same height, near the left end.
 */
const battery = box(2.5, 7, 16, 10, 2.5) + path('M21.5 10.5v3');
/**
 * This stays bare path data, unlike its neighbours, because 'message-circle-x' appends more data
 * to it within one path. What is appended must begin with a capital M: after the closing z, a
 * lowercase m would count from the tail's tip at (3.5, 20.5). The tail goes to (4.9, 16.1), the
 * large arc runs round to (8.2, 19.2), and z returns to the tip. That puts the middle of the round
 * part near (12.2, 11.6), not at (12, 12), which is why the cross is centred there and the heart
 * of 'message-circle-heart' stands at x 12.2.
 */
const bubble = 'M3.5 20.5l1.4-4.4a8.6 8.6 0 1 1 3.3 3.1z';
/**
 * Four separate corners, drawn clockwise from the lower end of the top left one. Together they
 * mark a square from 3.5 to 20.5, centred on 12, and every side stays open between 8 and 16. Each
 * corner is a subpath with its own M, so no stroke joins them. The content has to keep clear of
 * the frame: the eye of 'scan-eye' reaches from 6.5 to 17.5 and so leaves 3 units on either side,
 * while the face of 'scan-face' stays between 9 and 15. Moving a corner changes both icons.
 */
const viewfinder = path(
  'M3.5 8V6A2.5 2.5 0 0 1 6 3.5h2M16 3.5h2A2.5 2.5 0 0 1 20.5 6v2M20.5 16v2a2.5 2.5 0 0 1-2.5 2.5h-2M8 20.5H6A2.5 2.5 0 0 1 3.5 18v-2',
);
/** Someone who makes room for a sign at their shoulder. */
const personAside = ring(9.5, 7.7, 4.2) + path('M2 20.5c.7-4 3.3-6 7.5-6 1.4 0 2.6.2 3.6.7');
const wave = (y: number) =>
  path(`M2.5 ${y}c1.6-1.7 3.2-1.7 4.75 0s3.2 1.7 4.75 0 3.2-1.7 4.75 0 3.2 1.7 4.75 0`);
/**
 * The arguments name the lower tip, not the middle: the heart grows upwards from there. For (12,
 * 17), as in 'house-heart', the sides end at (9, 14) and (15, 14), the notch lies at (12, 11.3),
 * and the lobes reach up to about 10.6. To centre it on a point, pass a y roughly 3.2 larger than
 * that of the point. The arcs are a little too wide for a radius of 2, so SVG enlarges it and each
 * lobe becomes a half circle. 'heart', 'heart-crack' and 'heart-pulse' use the larger shared heart
 * instead.
 */
const smallHeart = (x: number, y: number) =>
  path(`M${x} ${y}l-3-3a2 2 0 0 1 3-2.7 2 2 0 0 1 3 2.7z`);

/**
 * Each value is SVG markup, joined as text; later pieces are painted over earlier ones. The order
 * of the keys is the order of the list made from them, so an insertion shifts what follows. A key
 * made only of digits would jump to the front, because objects list such keys first. Values from
 * ICON_PATHS change along with that table, and its names can differ: 'sparkles' takes `sparkle`,
 * while 'sparkle' has its own path. 'circle-dashed' is written out for its dashes: a pathLength of
 * 8 with .45 drawn and .55 left free, together 1, gives exactly eight dashes.
 */
export const TAG_ICON_SHAPES = {
  'face-slightly-smiling': face + path('M8.3 14a4.7 4.7 0 0 0 7.4 0'),
  leaf: path('M6 18C2 10 8 4 20 4c0 12-6 18-14 14zM3.5 20.5 13 11'),
  tornado: path('M3.5 4h17M6 8h12.5M9 12h8M11 16h4.5M12.5 20h1'),
  'cloud-rain': cloud + path('M8 18.5V21M12 17.5V21M16 18.5V21'),
  flame: path(
    'M12 2.5c.5 4 6 6.5 6 12a6 6 0 0 1-12 0c0-2.3 1-4 2.5-5 .3 1.6 1 2.5 2 3 .8-3 .5-6.5 1.5-10z',
  ),
  bed: path('M2.5 5v14.5M2.5 16h19M21.5 19.5v-6a3 3 0 0 0-3-3h-8V16') + ring(6.5, 11.8, 1.8),
  sunrise: path(
    'M6 16.5a6 6 0 0 1 12 0M2.5 16.5h.8M20.7 16.5h.8M4.8 9.3l.7.7M19.2 9.3l-.7.7M3.5 20.5h17M12 7.5v-5M9.3 5 12 2.5 14.7 5',
  ),
  award: ring(12, 9, 6) + path('M8.5 14 7 21l5-2.8 5 2.8-1.5-7'),
  'hand-heart':
    smallHeart(13, 11) +
    path(
      'M2.5 14.5H6l4.2 1.5h2.6a1.6 1.6 0 0 1 0 3.2H10M14.3 17.5l4.6-2.4a1.6 1.6 0 0 1 1.6 2.8L13.8 21.5 6.5 20h-4',
    ),
  'party-popper':
    path(
      'M3 21 7.5 9l7.5 7.5zM14 10c0-3 1.5-5 4.5-5.5M10.5 6c.3-1.3 0-2.5-.8-3.5M18 13.5c1.3-.4 2.5-.2 3.5.7',
    ) +
    dot(20.5, 9) +
    dot(14.5, 3.5),
  heart: ICON_PATHS.heart,
  coffee: path(
    'M4 9.5h13v5.5a5 5 0 0 1-5 5H9a5 5 0 0 1-5-5zM17 11h1.5a2.5 2.5 0 0 1 0 5H17M8 3v3M13 3v3',
  ),
  wind: path(
    'M3 9h11.5a2.75 2.75 0 1 0-2.6-3.6M3 13h15a2.75 2.75 0 1 1-2.6 3.6M3 17h6.5a2 2 0 1 1-1.9 2.7',
  ),
  'shield-check': ICON_PATHS.shield + path('M8.6 11.8l2.4 2.4 4.4-4.6'),
  mountain: path('M2.5 20 9 6.5l4 7.5 2-3 6.5 9z'),
  'circle-question-mark':
    ring(12, 12, 9) + path('M9.3 9.3a2.8 2.8 0 0 1 5.4 1c0 1.8-2.7 2.2-2.7 3.7') + dot(12, 17),
  layers: path('M12 2.5 2.5 7.3 12 12l9.5-4.7zM2.5 12 12 16.8l9.5-4.8M2.5 16.7 12 21.5l9.5-4.8'),
  activity: path('M2.5 12H7l3-8.5 4 17 3-8.5h4.5'),
  siren: path(
    'M6.5 17v-4.5a5.5 5.5 0 0 1 11 0V17M4 17h16v3.5H4zM12 3.8V2.5M5 6 4 5M19 6l1-1M12 10.5v3',
  ),
  'user-round': ICON_PATHS.person,
  'face-slightly-frowning': face + path('M8.3 16a4.7 4.7 0 0 1 7.4 0'),
  'heart-crack': ICON_PATHS.heart + path('M12 6.6l-2 3.2 3.6 2.4-2 3.3'),
  'eye-closed': path(
    'M3 9c2.3 3.3 5.3 5 9 5s6.7-1.7 9-5M4.3 15.3l2-2.8M19.7 15.3l-2-2.8M9.3 17.5l.6-3.5M14.7 17.5l-.6-3.5',
  ),
  'circle-dashed': '<circle cx="12" cy="12" r="9" pathLength="8" stroke-dasharray=".45 .55"/>',
  'brick-wall':
    box(3, 4, 18, 16, 2) + path('M3 9.3h18M3 14.7h18M12 4v5.3M8 9.3v5.4M16 9.3v5.4M12 14.7V20'),
  'user-round-check': personAside + path('M15 18.5l2.3 2.3 4.4-4.6'),
  balloon: path(
    'M12 15.5c-3.8 0-6.5-3.3-6.5-6.8a6.5 6.5 0 0 1 13 0c0 3.5-2.7 6.8-6.5 6.8zM12 15.5l-1.3 2h2.6zM12 17.5c0 1.6 1.5 2 1.5 4',
  ),
  feather: path(
    'M7 17C6 10 11 4.5 20.5 3.5c-.3 4-1.5 7-3.5 9.3h-4M15 15.3c-2.2 1.5-5 2-8 1.7M3.5 20.5l11-11',
  ),
  ghost: path(
    'M5 20.5V10a7 7 0 0 1 14 0v10.5l-2.4-2-2.3 2-2.3-2-2.3 2-2.3-2zM9.5 10v.6M14.5 10v.6',
  ),
  'scan-eye':
    viewfinder +
    path('M6.5 12c1.5-2.4 3.3-3.6 5.5-3.6s4 1.2 5.5 3.6c-1.5 2.4-3.3 3.6-5.5 3.6S8 14.4 6.5 12z') +
    dot(12, 12),
  'shield-off': path(
    'M8.5 4.1 12 2.8l7.5 2.8v5.9c0 1.6-.4 3.1-1 4.4M15.8 18.8a12 12 0 0 1-3.8 2.4c-4.5-1.7-7.5-5-7.5-9.7V5.6M3 3l18 18',
  ),
  'flower-2': path(
    'M7 3.5l2.5 2L12 3l2.5 2.5 2.5-2V8a5 5 0 0 1-10 0zM12 13v8.5M12 20c-3 0-5-1.5-5.5-4.5 3 0 5 1.5 5.5 4.5zM12 20c3 0 5-1.5 5.5-4.5-3 0-5 1.5-5.5 4.5z',
  ),
  'cloud-off': path(
    'M5.8 8.7A4.7 4.7 0 0 0 7 18h10.5M9.3 6.2a6 6 0 0 1 8.4 3.9 3.9 3.9 0 0 1 2.7 6.2M3.5 3.5l17 17',
  ),
  'battery-warning': battery + path('M10.5 9.8V12') + dot(10.5, 14.5),
  shuffle: ICON_PATHS.shuffle,
  signpost: path('M12 2.5v3M12 12v9.5M5 5.5h12l3 3.25L17 12H5z'),
  split: path(
    'M12 21v-6c0-2-.8-3.2-2.2-4.6L4 4.5M12 15c0-2 .8-3.2 2.2-4.6L20 4.5M4 9.5v-5h5M15 4.5h5v5',
  ),
  compass: ring(12, 12, 9) + path('M15.8 8.2l-2.2 5.4-5.4 2.2 2.2-5.4z'),
  zap: ICON_PATHS.zap,
  'cloud-lightning': cloud + path('M12.7 11.5 10 16h4l-2.7 4.5'),
  'flame-kindling': path(
    'M12 2.5c.4 3 4.5 4.5 4.5 8.5a4.5 4.5 0 0 1-9 0c0-1.7.8-3 2-3.7.2 1.2.7 1.8 1.4 2.2.6-2.2.3-4.5 1.1-7zM4 17.5l16 4M20 17.5l-16 4',
  ),
  'battery-low': battery + path('M6.3 10.5v3'),
  snowflake: path(
    'M12 2.5v19M3.8 7.2l16.4 9.6M20.2 7.2 3.8 16.8M9.5 4.2 12 6.7l2.5-2.5M9.5 19.8l2.5-2.5 2.5 2.5',
  ),
  hourglass: path('M5.5 3h13M5.5 21h13M7 3c0 5 5 6 5 9s-5 4-5 9M17 3c0 5-5 6-5 9s5 4 5 9'),
  'circle-slash': ring(12, 12, 9) + path('M5.6 18.4 18.4 5.6'),
  'message-circle-heart': path(bubble) + smallHeart(12.2, 15.3),
  sparkle: path('M12 3c1 6 3 8 9 9-6 1-8 3-9 9-1-6-3-8-9-9 6-1 8-3 9-9z'),
  sparkles: ICON_PATHS.sparkle,
  'shield-alert': ICON_PATHS.shield + path('M12 7.8v4.4') + dot(12, 15.6),
  'badge-check':
    path(
      'M12 2.8l2.6 2.1 3.3-.2.6 3.3 2.7 2-1.6 2.9.5 3.3-3.2 1-1.8 2.8-3.1-1.2L8.9 20l-1.8-2.8-3.2-1 .5-3.3L2.8 10l2.7-2 .6-3.3 3.3.2z',
    ) + path('M8.8 11.8l2.3 2.3 4.2-4.4'),
  'message-circle-x': path(`${bubble}M9.7 9.1l5 5M14.7 9.1l-5 5`),
  'user-x': personAside + path('M16.3 16l5 5M21.3 16l-5 5'),
  'scan-face': viewfinder + path('M9 9v.8M15 9v.8M9 15h6'),
  briefcase:
    box(2.5, 7, 19, 13, 2.5) +
    path('M8.5 7V5.5a2 2 0 0 1 2-2h3a2 2 0 0 1 2 2V7M2.5 12.5h19M12 11.5v2'),
  users:
    ring(9, 7.7, 4) +
    path('M2 20.5c.6-4 3-6 7-6s6.4 2 7 6M15.8 3.9a4 4 0 0 1 0 7.6M18.5 15c2 .9 3.1 2.7 3.5 5.5'),
  'house-heart':
    path('M3 11 12 3.5 21 11v7a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 18z') + smallHeart(12, 17),
  dumbbell: path('M8 12h8M8 6.5v11M16 6.5v11M4.8 8.5v7M19.2 8.5v7M2 11.2v1.6M22 11.2v1.6'),
  sofa: path(
    'M6.5 15v-2.5a2 2 0 0 0-4 0V18A1.5 1.5 0 0 0 4 19.5h16a1.5 1.5 0 0 0 1.5-1.5v-5.5a2 2 0 0 0-4 0V15zM5 10.5V8a3 3 0 0 1 3-3h8a3 3 0 0 1 3 3v2.5',
  ),
  'shopping-bag': path(
    'M5 7.5h14l1 11a2 2 0 0 1-2 2.2H6a2 2 0 0 1-2-2.2zM8.5 11V7a3.5 3.5 0 0 1 7 0v4',
  ),
  bath: path(
    'M2.5 12.5h19V14a5 5 0 0 1-5 5h-9a5 5 0 0 1-5-5zM6 12.5v-7a2.5 2.5 0 0 1 4.7-1.2M8.7 7l3.8-3.3M7 19l-1 2.3M17 19l1 2.3',
  ),
  'person-standing':
    ring(12, 4.5, 2) + path('M5.5 9.5 10 9h4l4.5.5M10 9v6l-1.5 6M14 9v6l1.5 6M10 15h4'),
  'flask-conical': ICON_PATHS.flask,
  'users-round':
    ring(12, 8.5, 3.2) +
    path(
      'M6 20.5c.5-3.6 2.5-5.4 6-5.4s5.5 1.8 6 5.4M5.8 4.9a2.7 2.7 0 0 0 0 5.2M2.2 17c.2-1.8 1-3 2.3-3.7M18.2 4.9a2.7 2.7 0 0 1 0 5.2M21.8 17c-.2-1.8-1-3-2.3-3.7',
    ),
  landmark: path('M3.5 8.5 12 3l8.5 5.5zM5.5 12v5M9.8 12v5M14.2 12v5M18.5 12v5M3 20.5h18'),
  'heart-pulse': ICON_PATHS.heart + path('M7 11.8h2.4l1.5-2.5 2.1 4.7 1.5-2.2H17'),
  shirt: path('M8.5 3.5 3 6.5l1.8 4.5 2.2-.8v10.3h10V10.2l2.2.8L21 6.5l-5.5-3a3.5 3.5 0 0 1-7 0z'),
  orbit:
    ring(12, 12, 2.5) +
    ring(18, 5.3, 1.7) +
    ring(6, 18.7, 1.7) +
    path('M19.9 7.8A9 9 0 0 1 8.6 20.3M4.1 16.2A9 9 0 0 1 15.4 3.7'),

  'book-open': path(
    'M12 6.5C10 5 7 4.3 3 4.5v14c4-.2 7 .5 9 2 2-1.5 5-2.2 9-2v-14c-4-.2-7 .5-9 2zM12 6.5v14',
  ),
  'notebook-pen': path(
    'M13 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-5M3 7.5h4M3 12h4M3 16.5h4M12 14.5l.6-3 6.5-6.5a1.7 1.7 0 0 1 2.4 2.4L15 13.9z',
  ),
  music: path('M9 18V5.5L20 3v12.5') + ring(6.2, 18, 2.8) + ring(17.2, 15.5, 2.8),
  headphones:
    path('M3.5 16v-4a8.5 8.5 0 0 1 17 0v4') +
    box(3.5, 14, 4, 6.5, 1.5) +
    box(16.5, 14, 4, 6.5, 1.5),
  guitar: path(
    'M12.7 8.7c-1.9-1-3.7-.3-4.3 1.6-.3 1-.9 1.5-2 1.7-2.6.5-4 3-3 5.6a6 6 0 0 0 3.1 3.1c2.6 1 5.1-.4 5.6-3 .2-1.1.7-1.7 1.7-2 1.9-.6 2.6-2.4 1.5-4.3M9 15l9-9M16.3 4.3l3.4 3.4 1.8-3.2-2-2z',
  ),
  mic: ICON_PATHS.mic,
  'gamepad-2':
    path(
      'M7.5 6.5h9c3 0 4.5 2.5 5 6 .4 3.2-.3 5.5-2.2 5.5-1.7 0-2.3-1.2-3.3-2.5H8C7 16.8 6.4 18 4.7 18c-1.9 0-2.6-2.3-2.2-5.5.5-3.5 2-6 5-6zM8.5 9.3v3.6M6.7 11.1h3.6',
    ) +
    dot(14.7, 12.5) +
    dot(17.2, 10),
  puzzle: path(
    'M4 8h4.2a2.3 2.3 0 1 1 4.4 0H17v4.4a2.3 2.3 0 1 1 0 4.4V21H4v-4.2a2.3 2.3 0 1 0 0-4.4z',
  ),
  palette: ICON_PATHS.palette,
  paintbrush: path(
    'M9.5 13.5c2 .3 3.3 1.7 3 4-.3 2.2-2.5 3.5-5 3.5h-4c1.5-1 1.7-2 2-4 .3-2.3 2-3.8 4-3.5zM9.5 13.5 19 3.7a1.2 1.2 0 0 1 1.7 1.7L12 15',
  ),
  'pen-line': path('M13 20.5h7.5M3.5 20.5l1-4.5L15.3 5.2a2.1 2.1 0 0 1 3 3L7.7 19z'),
  camera: ICON_PATHS.camera,
  film:
    box(3, 4, 18, 16, 2.5) +
    path('M7.5 4v16M16.5 4v16M3 12h18M3 8h4.5M3 16h4.5M16.5 8H21M16.5 16H21'),
  smartphone: box(6.5, 2.5, 11, 19, 2.5) + path('M11 18h2'),
  laptop: box(4.5, 4.5, 15, 11, 2) + path('M2 19.5h20'),
  utensils: path('M7 3v18M3.5 3v4.5a3.5 3.5 0 0 0 7 0V3M18 21V3c-2.8 1-4.5 4-4.5 8v3H18'),
  apple: path(
    'M12 7.5c-1.5-1.3-5-1.5-6.8.7C2.5 11.5 4.8 21 9 21c1.2 0 1.8-.6 3-.6s1.8.6 3 .6c4.2 0 6.5-9.5 3.8-12.8C17 6 13.5 6.2 12 7.5zM12 7.5c0-2.5 1.2-4.3 3.5-5',
  ),
  wine: path('M7.5 3h9l.5 6a5 5 0 0 1-10 0zM12 14v7M8 21h8M7.2 8.5h9.6'),
  cake:
    path(
      'M4 21v-7a2.5 2.5 0 0 1 2.5-2.5h11A2.5 2.5 0 0 1 20 14v7M2.5 21h19M4 16c1.3 1.4 2.7 1.4 4 0s2.7-1.4 4 0 2.7 1.4 4 0 2.7-1.4 4 0M8 11.5v-3M12 11.5v-3M16 11.5v-3',
    ) +
    dot(8, 5) +
    dot(12, 5) +
    dot(16, 5),
  gift: path(
    'M4.5 12v7a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2v-7M3 8h18v4H3zM12 8v13M12 8C9.5 8 7 7 7 5a2 2 0 0 1 2-2c2 0 3 2.5 3 5zM12 8c2.5 0 5-1 5-3a2 2 0 0 0-2-2c-2 0-3 2.5-3 5z',
  ),
  pill: ICON_PATHS.pill,
  syringe: path(
    'M18 2.5 21.5 6M19.7 4.3l-3 3M13 4.6l6.4 6.4M14.7 6.3 6 15v3h3l8.7-8.7M6 18l-3.5 3.5M9.7 11.3l2 2',
  ),
  stethoscope:
    path('M5.5 3.5H4v5a4.5 4.5 0 0 0 9 0v-5h-1.5M8.5 13v2.5a5 5 0 0 0 10 0V13') +
    ring(18.5, 10.8, 2.2),
  bandage:
    box(2, 7.5, 20, 9, 4.5) +
    path('M7.8 7.5v9M16.2 7.5v9') +
    dot(10.8, 10.8) +
    dot(13.2, 10.8) +
    dot(10.8, 13.2) +
    dot(13.2, 13.2),
  thermometer: path('M14.5 14.2V5a2.5 2.5 0 0 0-5 0v9.2a4 4 0 1 0 5 0zM12 9v8.3'),
  hospital: path(
    'M5 21V6a2.5 2.5 0 0 1 2.5-2.5h9A2.5 2.5 0 0 1 19 6v15M2.5 21h19M12 6.7v5M9.5 9.2h5M9.5 21v-5h5v5',
  ),
  scale: path(
    'M12 3v18M7.5 21h9M4 6.5h16M6 6.5 3 14a3.2 3.2 0 0 0 6 0zM18 6.5 15 14a3.2 3.2 0 0 0 6 0z',
  ),
  bike:
    ring(5.7, 16.5, 3.7) +
    ring(18.3, 16.5, 3.7) +
    path('M5.7 16.5 9.2 10h5.9M8 7h2.5M9.2 10l-1-3M9.2 10l2.8 6.5 3.1-6.5M18.3 16.5 14.4 6H17'),
  footprints: path(
    'M4 13C3 10.5 2.5 8 3 6s2-3 3.5-2.5c2 .5 2.5 3 2.2 5.5L8 13zM4.3 16H8v.8a1.85 1.85 0 0 1-3.7 0zM20 16c1-2.5 1.5-5 1-7s-2-3-3.5-2.5c-2 .5-2.5 3-2.2 5.5l.7 4zM19.7 19H16v.8a1.85 1.85 0 0 0 3.7 0z',
  ),
  'waves-horizontal': wave(6.5) + wave(12) + wave(17.5),
  'tree-pine': path('M12 2.5 7 9h2.5L5 15h3l-4 4.5h16L16 15h3l-4.5-6H17zM12 19.5v2'),
  flower:
    ring(12, 12, 2.3) +
    path(
      'M16.5 14.6a2.9 2.9 0 1 1-4.5 2.6 2.9 2.9 0 1 1-4.5-2.6 2.9 2.9 0 1 1 0-5.2 2.9 2.9 0 1 1 4.5-2.6 2.9 2.9 0 1 1 4.5 2.6 2.9 2.9 0 1 1 0 5.2z',
    ),
  sprout: ICON_PATHS.sprout,
  sun: ICON_PATHS.sun,
  moon: ICON_PATHS.moon,
  umbrella: path('M2.5 12.5a9.5 9.5 0 0 1 19 0zM12 12.5V19a2.25 2.25 0 0 0 4.5 0M12 3v-.5'),
  plane: path(
    'M20.8 3.2c-1-1-2.6-.6-3.8.6l-3.4 3.4L5 5 3.3 6.7l6.9 4-3.3 3.4-2.8-.3-1.4 1.4 3.9 2.2 2.2 3.9 1.4-1.4-.3-2.8 3.4-3.3 4 6.9L19 19l-2.2-8.6L20.2 7c1.2-1.2 1.6-2.8.6-3.8z',
  ),
  car:
    path('M5.5 17H3v-4.5l2.5-1L8 7h7l3.5 4.5 2.5 1V17h-2.5M9.5 17h5M5.5 11.5h13') +
    ring(7.5, 17, 2) +
    ring(16.5, 17, 2),
  'map-pin':
    path('M12 21.5c-4.7-4.5-7-8.2-7-11.3a7 7 0 0 1 14 0c0 3.1-2.3 6.8-7 11.3z') + ring(12, 10, 2.5),
  house: ICON_PATHS.home,
  school: path('M12 7V2.5h4.5V5H12M4 21v-9l8-5 8 5v9M2.5 21h19M10 21v-4h4v4') + dot(12, 12.5),
  'graduation-cap': path(
    'M12 5 2 9.7l10 4.8 10-4.8zM6 11.8V16c1.5 1.8 3.5 2.7 6 2.7s4.5-.9 6-2.7v-4.2M22 9.7V15',
  ),
  languages: path(
    'M2.5 5.5H12M7.2 3v2.5M10 5.5C9 9.5 6.5 12.5 3 14M5 8.5c1 2.3 2.8 4 5 5.2M12 21l4.5-10L21 21M13.7 17.3h5.6',
  ),
  calendar: ICON_PATHS.calendar,
  clock: ICON_PATHS.clock,
  mail: box(2.5, 5, 19, 14, 2.8) + path('M3.5 7l8.5 6 8.5-6'),
  phone: path(
    'M8.2 3.5H5.5a2 2 0 0 0-2 2.2c.7 7.8 7 14.1 14.8 14.8a2 2 0 0 0 2.2-2v-2.7l-4.7-2-2 2a13 13 0 0 1-5.6-5.6l2-2z',
  ),
  'message-circle': path(bubble),
  handshake: path(
    'M2.5 7 7 6l5 1.7L17 6l4.5 1M12 7.7 9 10.5a1.7 1.7 0 0 0 2.4 2.4l1.7-1.4 5.4 4.6M2.5 15l3 .7 4.8 3.9c1 .8 2.4.8 3.4 0l4.8-3.5 3-1.1',
  ),
  'heart-handshake':
    ICON_PATHS.heart +
    path('M12 6.6 9.2 9.5a1.7 1.7 0 0 0 2.4 2.4l1.5-1.3 4.3 4.3M11.8 14.5l2.9 2.9'),
  dog: path(
    'M7 5.5l-3-1C2.5 7 2.5 10 3.5 12.5L6 11M17 5.5l3-1c1.5 2.5 1.5 5.5.5 8L18 11M7 5.5c3-1.2 7-1.2 10 0M5.9 11v3.5c0 3.5 2.6 6 6.1 6s6.1-2.5 6.1-6V11M9.3 11.3v.6M14.7 11.3v.6M11 15.5h2l-1 1.2z',
  ),
  cat: path(
    'M4.5 3.5l4.3 3a10 10 0 0 1 6.4 0l4.3-3V13c0 4.3-3.2 7.5-7.5 7.5S4.5 17.3 4.5 13zM9 11.7v.6M15 11.7v.6M11 15.5h2l-1 1.2z',
  ),
  'paw-print':
    ring(4.8, 11, 1.8) +
    ring(9.3, 5.3, 1.9) +
    ring(14.7, 5.3, 1.9) +
    ring(19.2, 11, 1.8) +
    path(
      'M12 11c2.8 0 5.5 3.5 5.5 6.3 0 2-1.3 3.2-3 3.2-1 0-1.7-.5-2.5-.5s-1.5.5-2.5.5c-1.7 0-3-1.2-3-3.2C6.5 14.5 9.2 11 12 11z',
    ),
  baby:
    ring(12, 12.5, 8.5) +
    path('M12 4c-1.5 1.6-.4 3.4 1.5 2.8M9 11.2v.6M15 11.2v.6M9 15.3a4 4 0 0 0 6 0'),
  transgender:
    ring(12, 12.5, 4) +
    path(
      'M12 16.5v5.5M9.5 19.5h5M14.8 9.7 21 3.5M16.7 3.5H21v4.3M9.2 9.7 3 3.5M7.3 3.5H3v4.3M4.8 8.3 7.8 5.3',
    ),
  'non-binary': ring(12, 16, 5) + path('M12 11V2.5M8.3 4.6l7.4 4.2M15.7 4.6 8.3 8.8'),
  venus: ring(12, 9, 6) + path('M12 15v7M8.5 18.5h7'),
  mars: ring(10, 14, 6) + path('M14.2 9.8l6.3-6.3M15 3.5h5.5V9'),
  rainbow: path('M2.5 18a9.5 9.5 0 0 1 19 0M6.5 18a5.5 5.5 0 0 1 11 0M10.5 18a1.5 1.5 0 0 1 3 0'),
  star: ICON_PATHS.star,
  flag: ICON_PATHS.flag,
  scissors: ring(6, 6.5, 2.8) + ring(6, 17.5, 2.8) + path('M8.3 8.2 20.5 18M8.3 15.8 20.5 6'),
  glasses:
    ring(6.5, 15, 3.8) +
    ring(17.5, 15, 3.8) +
    path(
      'M10.3 14.5a2 2 0 0 1 3.4 0M2.8 14 5 6.5C5.3 5.5 6 5 7 5M21.2 14 19 6.5C18.7 5.5 18 5 17 5',
    ),
  brain: path(
    'M12 5.5a3 3 0 0 0-5.7-1A3.5 3.5 0 0 0 4 9.5 3.8 3.8 0 0 0 4 15a3.5 3.5 0 0 0 3 4.8 2.7 2.7 0 0 0 5-1.3zM12 5.5a3 3 0 0 1 5.7-1A3.5 3.5 0 0 1 20 9.5a3.8 3.8 0 0 1 0 5.5 3.5 3.5 0 0 1-3 4.8 2.7 2.7 0 0 1-5-1.3M8 9.3c0 1.8 1.2 2.7 4 2.7M16 15c0-1.8-1.2-3-4-3',
  ),
  lightbulb: path('M9 17.5c0-2-3.5-3.5-3.5-8a6.5 6.5 0 0 1 13 0c0 4.5-3.5 6-3.5 8zM9.7 21h4.6'),
  trophy: path(
    'M7 3.5h10v6a5 5 0 0 1-10 0zM7 5.5H3.5C3.5 9 5 10.7 7.3 11M17 5.5h3.5c0 3.5-1.5 5.2-3.8 5.5M12 14.5V18M8 21c0-2 1.5-3 4-3s4 1 4 3z',
  ),
} as const;

/**
 * Derived from the table, so a new icon extends the type without a second list. With `as const` or
 * without, the keys stay literal names, and a built-in tag that points to a misspelt or renamed
 * icon fails to compile. The type says nothing about stored data, though: a journal can hold a key
 * that this table doesn't have, and types are gone at run time. A key read from a tag therefore
 * has to be looked up in the table before its shapes are drawn, as `renderTagIcon` does.
 */
export type TagIconKey = keyof typeof TAG_ICON_SHAPES;
