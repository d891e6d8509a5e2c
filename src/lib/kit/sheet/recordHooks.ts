/** How a record editor and its discard dialog are marked, for the code that looks them up. */

/** Kebab case: "tag", "new-institution". */
export const RECORD_HANDLE_PATTERN = /^[a-z][a-z0-9]*(-[a-z0-9]+)*$/;

export const DISCARD_DIALOG_HOOKS = {
  keep: 'data-keep-editing',
  discard: 'data-discard-record',
} as const;

const ACTIONS = /^(data|save|delete|confirm)-/;

/** The names of the attributes that mark an editor's buttons. */
export const recordHandleAttributes = (handle: string) => {
  if (!RECORD_HANDLE_PATTERN.test(handle)) {
    throw new Error(`a record handle is a kebab-case name, not ${JSON.stringify(handle)}`);
  }
  if (ACTIONS.test(handle)) {
    throw new Error(`a record handle names the record, not the action: ${JSON.stringify(handle)}`);
  }
  return {
    save: `data-save-${handle}`,
    delete: `data-delete-${handle}`,
    confirm: `data-confirm-delete-${handle}`,
  } as const;
};
