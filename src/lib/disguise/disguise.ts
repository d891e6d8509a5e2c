/** A disguised app passes for one that keeps notes: wherever it names itself, it says so. */

export const pickDisguised = <Value>(disguised: boolean, real: Value, decoy: Value) =>
  disguised ? decoy : real;

export interface DocumentNames {
  readonly disguised: boolean;
  readonly appName: string;
  readonly decoyName: string;
  readonly icon: string;
}

export const resolveDocumentTitle = ({ disguised, appName, decoyName, icon }: DocumentNames) => ({
  title: pickDisguised(disguised, appName, decoyName),
  icon,
});
