/** Where hair can be removed, and which of these places lie in a region of the body map. */

export const HAIR_REMOVAL_AREAS = [
  'upper_lip',
  'cheeks',
  'jawline',
  'sideburns',
  'chin',
  'neck',
  'underarms',
  'chest',
  'abdomen',
  'back',
  'arms',
  'legs',
  'bikini_line',
  'genital_surgical_site',
] as const;

export type HairRemovalArea = (typeof HAIR_REMOVAL_AREAS)[number];

const REGION_HAIR_REMOVAL_AREAS: Readonly<Record<string, readonly HairRemovalArea[]>> = {
  face_jaw: ['upper_lip', 'cheeks', 'jawline', 'sideburns', 'chin', 'neck'],
  body_facial_hair: HAIR_REMOVAL_AREAS,
  hips_waist: ['bikini_line', 'abdomen'],
  genitals: ['bikini_line', 'abdomen', 'genital_surgical_site'],
  whole_body: HAIR_REMOVAL_AREAS,
};

export const regionHairRemovalAreas = (region: string): readonly HairRemovalArea[] =>
  Object.hasOwn(REGION_HAIR_REMOVAL_AREAS, region)
    ? REGION_HAIR_REMOVAL_AREAS[region]
    : HAIR_REMOVAL_AREAS.filter((area) => area === region);
