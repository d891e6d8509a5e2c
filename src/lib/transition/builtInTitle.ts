/** Names the steps and institutions that every roadmap has, and nothing else. */
import { isBuiltInInstitutionKey, isPackGoalKey } from '#lib/data/transition/roadmapCatalogue.ts';
import { institutionTitle } from './institutionTexts.ts';
import { roadmapGoalTitle } from './roadmapGoalTexts.ts';

export const builtInTitle = (key: string): string | undefined => {
  if (isPackGoalKey(key)) return roadmapGoalTitle(key);
  return isBuiltInInstitutionKey(key) ? institutionTitle(key) : undefined;
};
