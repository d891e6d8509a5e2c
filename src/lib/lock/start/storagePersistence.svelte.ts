/** Whether the browser has refused to keep the journal for good. */
export const storagePersistence = $state({ persistDenied: false });
