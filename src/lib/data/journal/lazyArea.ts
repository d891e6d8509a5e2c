/** An area whose module is fetched with its first call. */
import { areaMethods, type AreaName } from './repositoryContract.ts';

type Methods = Record<string, (...parameters: never[]) => Promise<unknown>>;

/**
 * After a failed load, the next call tries again. Once the module is there, its calls reach the database as
 * soon as those of other areas: what a person writes first must be stored first.
 */
export const lazyArea = <Area extends Methods>(name: AreaName, load: () => Promise<Area>): Area => {
  let loading: Promise<Area> | undefined;
  let loaded: Area | undefined;
  const obtain = () => {
    loading ??= load();
    loading.then(
      (area) => (loaded = area),
      () => (loading = undefined),
    );
    return loading;
  };

  return Object.fromEntries(
    areaMethods(name).map((method) => [
      method,
      async (...parameters: never[]) => (loaded ?? (await obtain()))[method](...parameters),
    ]),
  ) as Area;
};
