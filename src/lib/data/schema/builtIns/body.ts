/** The body regions that an entry can rate, and the poses of progress photos. */

export const BUILT_IN_BODY_REGIONS = [
  'face_jaw',
  'voice_throat',
  'chest',
  'body_facial_hair',
  'hands_feet',
  'hips_waist',
  'genitals',
  'hairline',
  'shoulders',
  'whole_body',
] as const;

export const HIDDEN_BUILT_IN_BODY_REGIONS: readonly string[] = ['whole_body'];

export const BUILT_IN_POSES = ['front', 'side', 'back', 'hair'] as const;
