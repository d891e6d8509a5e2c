/** Which pictogram a tag has: a built-in one always its own, the person's the one they chose. */
import { drawIcon } from '#lib/shell/icons/iconMarkup.ts';
import { TAG_ICON_SHAPES, type TagIconKey } from './tagIconShapes.ts';
import type { Tag } from '#lib/data/entries/tags.ts';
import type { BuiltInTagKey } from '#lib/data/schema/builtIns/tags.ts';

/**
 * Object.keys is typed as returning plain strings, hence the cast. It holds because the table is a
 * literal with no keys beyond those of its type.
 */
export const TAG_ICON_KEYS = Object.keys(TAG_ICON_SHAPES) as TagIconKey[];

/**
 * The Record type demands an icon for every built-in key, so a new built-in tag doesn't compile
 * until it has one here. That no icon is used twice isn't covered by the type; a test checks it.
 */
export const BUILT_IN_TAG_ICONS: Readonly<Record<BuiltInTagKey, TagIconKey>> = {
  'e-happy': 'face-slightly-smiling',
  'e-hopeful': 'sunrise',
  'e-proud': 'award',
  'e-grateful': 'hand-heart',
  'e-excited': 'party-popper',
  'e-close': 'heart',
  'e-affirmed': 'user-round-check',
  'e-playful': 'balloon',
  'e-loved': 'heart-handshake',

  'e-calm': 'leaf',
  'e-content': 'coffee',
  'e-relieved': 'wind',
  'e-safe': 'shield-check',
  'e-grounded': 'mountain',
  'e-peaceful': 'feather',

  'e-anxious': 'tornado',
  'e-worried': 'circle-question-mark',
  'e-overwhelmed': 'layers',
  'e-restless': 'activity',
  'e-panicky': 'siren',
  'e-scared': 'ghost',
  'e-self-conscious': 'scan-eye',
  'e-insecure': 'shield-off',

  'e-sad': 'cloud-rain',
  'e-lonely': 'user-round',
  'e-disappointed': 'face-slightly-frowning',
  'e-hurt': 'heart-crack',
  'e-ashamed': 'eye-closed',
  'e-empty': 'circle-dashed',
  'e-grieving': 'flower-2',
  'e-hopeless': 'cloud-off',

  'e-angry': 'flame',
  'e-frustrated': 'brick-wall',
  'e-irritated': 'zap',
  'e-resentful': 'cloud-lightning',
  'e-furious': 'flame-kindling',

  'e-tired': 'bed',
  'e-drained': 'battery-low',
  'e-numb': 'snowflake',
  'e-bored': 'hourglass',
  'e-unmotivated': 'circle-slash',
  'e-exhausted': 'battery-warning',

  'e-confused': 'shuffle',
  'e-uncertain': 'signpost',
  'e-conflicted': 'split',
  'e-lost': 'compass',

  'g-soc-eu': 'message-circle-heart',
  'g-body-eu': 'sparkle',
  'g-euphoria': 'sparkles',
  'g-transphobia': 'shield-alert',
  'g-gendered-ok': 'badge-check',
  'g-misgendered': 'message-circle-x',
  'g-soc-dys': 'user-x',
  'g-body-dys': 'scan-face',

  'a-work': 'briefcase',
  'a-friends': 'users',
  'a-family': 'house-heart',
  'a-exercise': 'dumbbell',
  'a-therapy': 'sofa',
  'a-shopping': 'shopping-bag',
  'a-selfcare': 'bath',

  'dt-physical': 'person-standing',
  'dt-biochemical': 'flask-conical',
  'dt-social': 'users-round',
  'dt-societal': 'landmark',
  'dt-sexual': 'heart-pulse',
  'dt-presentational': 'shirt',
  'dt-existential': 'orbit',
};

/**
 * Looks only at the table's own keys. Indexing alone would also reach inherited members: the id
 * 'toString' would yield a function where an icon key is expected.
 */
const find = <Value>(table: Readonly<Record<string, Value>>, key: string | undefined) =>
  key !== undefined && Object.hasOwn(table, key) ? table[key] : undefined;

/**
 * For a built-in tag the stored icon is ignored, and an id missing from the table gives undefined.
 * The icon of a person's own tag is passed on unchecked, so the result can be a key that can't be
 * drawn; `renderTagIcon` sorts that out.
 */
export const tagIconKey = ({ id, builtIn, icon }: Pick<Tag, 'id' | 'builtIn' | 'icon'>) =>
  builtIn ? find(BUILT_IN_TAG_ICONS, id) : icon;

/** Nothing for a tag without an icon, and for one that only a newer version can draw. */
export const renderTagIcon = (key: string | undefined, size = 16): string => {
  // Unknown keys and undefined both come back as undefined, which becomes the empty string below.
  const shapes = find(TAG_ICON_SHAPES, key);
  return shapes ? drawIcon(shapes, size, 'tag-icon') : '';
};
