/** A clipboard that forgets, unless something else was copied since. */
export const makeSensitiveClipboard = () => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = async (value: string) => {
    // Text copied since, here or elsewhere, differs from `value` and is left alone.
    if ((await navigator.clipboard.readText()) === value) await navigator.clipboard.writeText('');
  };
  return {
    async copy({ value, clearAfterMs }: { value: string; clearAfterMs: number }) {
      await navigator.clipboard.writeText(value);
      // Each copy starts the time anew; otherwise the earlier timer could clear the same value too
      // soon.
      clearTimeout(timer);
      timer = setTimeout(() => void clear(value).catch(() => undefined), clearAfterMs);
    },
  };
};
