/** The notice that medication runs out, which the person can put off for a day. */
import { isNoticeSnoozed, type AcknowledgementStore } from '../../prefs/acknowledgements.ts';

const STOCK_NOTICE_KEY = 'stock-notice';

export const isStockNoticeSnoozed = (store: Pick<AcknowledgementStore, 'read'>, now = Date.now()) =>
  isNoticeSnoozed(STOCK_NOTICE_KEY, store, now);
