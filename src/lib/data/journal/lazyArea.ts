/** An area whose module is fetched with its first call. */
import { areaMethods, type AreaName } from './repositoryContract.ts';

type Methods = Record<string, (...parameters: never[]) => Promise<unknown>>;

/** A failed load is forgotten, so that the next call tries again. */
export const lazyArea = <Area extends Methods>(name: AreaName, load: () => Promise<Area>): Area => {
  let loading: Promise<Area> | undefined;
  const obtain = () => {
    loading ??= load();
    loading.catch(() => (loading = undefined));
    return loading;
  };

  return Object.fromEntries(
    areaMethods(name).map((method) => [
      method,
      async (...parameters: never[]) => (await obtain())[method](...parameters),
    ]),
  ) as Area;
};
