/** All documents with what they belong to. */
import { liveList, type LiveList } from '#lib/data/journal.ts';
import { createDocumentTargets } from '#lib/media/documentTargets.ts';
import { shownTargetOf } from '#lib/media/linkTargets.ts';
import type { DocumentRecord } from '#lib/data/transition/documents.ts';

/** For a component's setup. */
export const readDocumentVault = () => {
  const documents = liveList((journal) => journal.documents.getDocuments());
  const targets = createDocumentTargets();

  const linkOf = (document: DocumentRecord) => {
    const target = shownTargetOf(document);
    return target && targets.resolve(target);
  };

  /** The rows come with the names that stand in them, and never leave again. */
  let settled = $state(false);
  // A document without a link has no state to wait for. If the targets failed, nothing more will
  // come, so the rows are shown without them.
  const isComplete = () =>
    !documents.loading &&
    (targets.failed || documents.rows.every((document) => linkOf(document)?.state !== 'loading'));
  // Runs before the DOM is updated, so rows and names appear together. A later reload of a name
  // doesn't hide the list again.
  $effect.pre(() => {
    if (!settled && isComplete()) settled = true;
  });

  const read: LiveList<DocumentRecord> = {
    get rows() {
      return documents.rows;
    },
    get loading() {
      return !settled && !documents.failed;
    },
    get empty() {
      return documents.empty;
    },
    get failed() {
      return documents.failed;
    },
    get stale() {
      // Failed targets leave the rows readable, so the list counts as stale and not as failed.
      return documents.stale || (targets.failed && documents.rows.length > 0);
    },
    retry() {
      // Documents that were read well aren't read again when just the targets failed.
      if (documents.failed) documents.retry();
      targets.retry();
    },
  };
  return { read, linkOf };
};
