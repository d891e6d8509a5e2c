/** The working copies of record editors: plain data that can be copied and compared. */
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { joinLines, linesOf, without } from '#lib/data/rules/textLines.ts';

export const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

export const deepClone = <Value>(value: Value): Value => {
  if (Array.isArray(value)) return value.map(deepClone) as Value;
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, part]) => [key, deepClone(part)]),
  ) as Value;
};

type Fields = Readonly<Record<string, unknown>>;

/**
 * A sync may have changed the record while its form was open. Gives what the form has left as it was
 * (`saved`) and the record has otherwise by now (`stored`): without it, a save would undo that.
 */
export const newerFields = <Working extends object>(
  copy: Working,
  saved: Working,
  stored: Working,
): Partial<Working> => {
  const [mine, before] = [copy, saved] as Fields[];
  const newer = Object.entries(stored).filter(
    ([field, value]) =>
      !structurallyEqual(value, before[field]) && structurallyEqual(mine[field], before[field]),
  );
  return Object.fromEntries(newer) as Partial<Working>;
};

/** Both `typed` and `stored` were made of `before`: gives all their lines, but none that one of them left out. */
export const joinTyped = (typed: string, before: string, stored: string) => {
  const [mine, begun, now] = [typed, before, stored].map(linesOf);
  return joinLines(without(mine, without(begun, now)), without(now, without(begun, mine)));
};

interface EditorSources<Stored, Working> {
  readonly blank?: () => Working;
  readonly fromRecord?: (record: Stored) => Working;
}

export const editorValueFor = <Stored, Working>(
  { blank, fromRecord }: EditorSources<Stored, Working>,
  record?: Stored | null,
): Working | null => {
  if (record) return fromRecord?.(record) ?? null;
  return blank?.() ?? null;
};

/** An editor may refuse to save by answering false. */
export const applyUpsert = async <Working>(
  value: Working,
  upsert?: (value: Working) => Promise<unknown>,
): Promise<boolean> => (await upsert?.(value)) !== false;

interface DeleteRequest<Stored extends object> {
  findById(id: string): Stored | null | undefined;
  readonly open?: { readonly id?: string } | null;
  readonly target?: string | Stored | null;
}

export const resolveDeleteTarget = <Stored extends object>({
  findById,
  open,
  target,
}: DeleteRequest<Stored>): Stored | null => {
  const find = (id: string | undefined) => (id ? (findById(id) ?? null) : null);
  if (target == null) return find(open?.id);
  return typeof target === 'string' ? find(target) : target;
};
