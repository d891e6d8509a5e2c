/** What a summary for a clinician can tell, in the order in which it does. */
export const CLINICIAN_SUMMARY_SECTION_KEYS = [
  'demographics',
  'regimen',
  'exposure',
  'labs',
  'sideEffects',
  'personalEffects',
  'cycleEvents',
  'appointmentPrep',
  'procedures',
  'finishedAreas',
] as const;

export type ClinicianSummarySectionKey = (typeof CLINICIAN_SUMMARY_SECTION_KEYS)[number];
