/**
 * Refuses text fields written by hand, and fields to choose in that don't forbid it: the browser keeps what
 * stands in them readably in its profile, unless it is told not to. Passwords are left to its own manager.
 */
import type { Rule } from 'eslint';

const NEVER_KEPT = ['button', 'file', 'hidden', 'password', 'reset', 'submit'];
/** Browsers keep these, too, to restore the page after a crash. Firefox keeps a tick in any case. */
const CHOSEN = ['checkbox', 'color', 'radio', 'range'];

interface Attribute {
  readonly key?: { readonly name?: string };
  readonly value?: readonly { readonly value?: string }[];
}

interface ElementNode {
  readonly kind: string;
  readonly name: { readonly name?: string };
  readonly startTag: { readonly attributes: readonly Attribute[] };
}

const isRemembered = ({ kind, name, startTag }: ElementNode) => {
  if (kind !== 'html') return false;
  if (name.name === 'textarea') return true;
  const attribute = (wanted: string) => startTag.attributes.find(({ key }) => key?.name === wanted);
  if (name.name !== 'select' && name.name !== 'input') return false;
  const type = attribute('type')?.value?.[0]?.value ?? '';
  const isNeverTyped = attribute('readonly')?.value?.length === 0;
  const isChosen = name.name === 'select' || isNeverTyped || CHOSEN.includes(type);
  return isChosen ? !attribute('autocomplete') : !NEVER_KEPT.includes(type);
};

export const textFields: Rule.RuleModule = {
  meta: { type: 'problem', schema: [] },
  create: (context) => ({
    SvelteElement(node: Rule.Node) {
      if (!isRemembered(node as unknown as ElementNode)) return;
      context.report({
        node,
        message:
          'The browser remembers what stands here. Take TextField or TextInput of #lib/kit/form/, or give a field to choose in autocomplete="off".',
      });
    },
  }),
};
