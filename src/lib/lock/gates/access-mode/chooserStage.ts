/** The screens of the access-mode chooser, and the steps between them. */
import { isTypedMode, type AccessMode } from '../../keys/accessMode.ts';

export type ChooserStage =
  | { readonly screen: 'list' }
  | { readonly screen: 'detail'; readonly mode: AccessMode }
  | { readonly screen: 'secret'; readonly mode: AccessMode };

export const chooserList = (): ChooserStage => ({ screen: 'list' });
export const chooserDetail = (mode: AccessMode): ChooserStage => ({ screen: 'detail', mode });

/**
 * Only a detail stage whose mode passes `isTypedMode` moves on. Any other stage comes back as the
 * same object, so a step asked for at the wrong moment changes nothing.
 */
export const chooserToSecret = (stage: ChooserStage): ChooserStage =>
  stage.screen === 'detail' && isTypedMode(stage.mode)
    ? { screen: 'secret', mode: stage.mode }
    : stage;

/**
 * The mode travels back with the step; a list or detail stage is returned unchanged.
 */
export const chooserBackToDetail = (stage: ChooserStage): ChooserStage =>
  stage.screen === 'secret' ? chooserDetail(stage.mode) : stage;
