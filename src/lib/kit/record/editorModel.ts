/** The working copies of record editors: plain data that can be copied and compared. */
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';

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

/**
 * Lines may have been added below a text while somebody was changing it: they stay below what was
 * typed. Gives undefined where the text has changed otherwise, or not at all.
 */
export const withAddedLines = (typed: unknown, before: unknown, stored: unknown) => {
  if (typeof typed !== 'string' || typeof before !== 'string' || typeof stored !== 'string') return;
  const goesOnFrom = (text: string) => text === '' || stored.startsWith(`${text}\n`);
  if (stored === before || stored === typed || !goesOnFrom(before)) return;
  // What was typed has been saved, and the lines came after that.
  if (typed.startsWith(before) && typed && goesOnFrom(typed)) return stored;
  const added = stored.slice(before ? before.length + 1 : 0);
  return typed ? `${typed}\n${added}` : added;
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
