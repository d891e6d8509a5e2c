/** An area whose module is fetched with its first call. */

type Methods = Record<string, (...parameters: never[]) => Promise<unknown>>;

/** A failed load is forgotten, so that the next call tries again. */
export const lazyArea = <Area extends Methods>(load: () => Promise<Area>) => {
  let loading: Promise<Area> | undefined;
  const obtain = () => {
    loading ??= load();
    loading.catch(() => (loading = undefined));
    return loading;
  };

  return (methods: readonly (keyof Area & string)[]): Area =>
    Object.fromEntries(
      methods.map((method) => [
        method,
        async (...parameters: never[]) => (await obtain())[method](...parameters),
      ]),
    ) as Area;
};
