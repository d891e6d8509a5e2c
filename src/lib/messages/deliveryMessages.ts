/** What became of a file that was handed out. */
import { sharedMessages } from './sharedMessages.ts';

export const deliveryMessages = {
  cancelled: sharedMessages.exportCancelled,
  shared: sharedMessages.fileShared,
  downloaded: sharedMessages.fileDownloaded,
};
