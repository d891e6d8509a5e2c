/** Turns a note with HTML formatting into the plain text that the journal keeps. */

export const toPlainNote = (html: string): string => {
  const written = ['script', 'style'].reduce(withoutElement, html);
  // People write "<3" and "->", too: only a letter begins a tag, and "<!" a comment. None goes on past the next "<",
  // or a long note would be searched to its end for each.
  const text = written
    .replace(/<li(?![\w-])[^<>]*>/gi, '\n- ')
    .replace(/<br\s*\/?>|<\/(?:p|div|[uo]l|h[1-6]|blockquote)\s*>/gi, '\n')
    .replace(/<(?:\/?[a-z]|[!?])[^<>]*>/gi, '');
  return decodeReferences(text)
    .replace(/(?<![ \t])[ \t]+(?=\n)/g, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
};

const withoutElement = (html: string, name: string) => {
  const pieces = html.split(new RegExp(`</${name}\\s*>`, 'i'));
  const rest = pieces.pop()!;
  const opening = new RegExp(`<${name}(?![\\w-])`, 'i');
  return pieces.map((piece) => piece.split(opening, 1)[0]).join('') + rest;
};

const NAMED: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
};

const decodeReferences = (text: string) =>
  text.replace(/&(?:#(\d+)|#x([\da-f]+)|([a-z]+));/gi, (reference, decimal, hex, name) => {
    if (name) return NAMED[(name as string).toLowerCase()] ?? reference;
    const code = decimal ? Number(decimal) : Number.parseInt(hex as string, 16);
    return code >= 1 && code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });
