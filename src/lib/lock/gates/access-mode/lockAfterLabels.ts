/** What each choice of "lock after leaving" is called: as an option, as a summary, on the gate. */
import { sharedMessages } from '#lib/messages/sharedMessages.ts';

export const LOCK_AFTER_OPTION_LABELS = sharedMessages.lockAfterOption;
export const LOCK_AFTER_SUMMARY_LABELS = sharedMessages.lockAfterSummary;
/** Nothing for "restart": then leaving doesn't lock. */
export const LOCK_AFTER_GATE_NOTES = sharedMessages.lockAfterGateNote;
