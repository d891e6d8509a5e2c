/** Tells a reading statement from a writing one, so that only reads are served from the cache. */

const quotedOrComment =
  /'(?:[^']|'')*'|"(?:[^"]|"")*"|`(?:[^`]|``)*`|\[[^\]]*\]|--[^\n]*|\/\*[\s\S]*?\*\//g;

export const isReadOnlySql = (sql: string): boolean => {
  if (/^\s*select\b/i.test(sql)) return true;
  const bare = sql.replace(quotedOrComment, ' ').trim().replace(/;$/, '');
  return (
    /^with\b/i.test(bare) &&
    /\bselect\b/i.test(bare) &&
    !/\b(?:insert|update|delete|replace)\b/i.test(bare) &&
    !bare.includes(';')
  );
};
