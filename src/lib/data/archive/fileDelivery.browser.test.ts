import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { enterPhone } from '../../../../test/device.ts';
import { SAVE_OUTCOME, savedFileKey } from '../../../phone-shell/FileDelivery.ts';
import { deliverFile, deliverStreamedFile } from './fileDelivery.ts';
import { type nativeFileDelivery } from './nativeFileDeliveryBridge.ts';

const MIB = 1_048_576;
const name = 'backup-2026-03-05.tvl';
const bytes = (length: number) => Uint8Array.from({ length }, (_, index) => (index * 7) >> 3);
const textFile = () => new Blob(['day,mood'], { type: 'text/csv' });

async function* streamOf(...pieces: Uint8Array<ArrayBuffer>[]) {
  yield* pieces;
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Of the emulated phone, with what it was asked. */
const watchPhone = () => {
  const phone = enterPhone();
  const plugin = phone.plugins.FileDelivery as typeof nativeFileDelivery;
  return {
    ...phone,
    begin: vi.spyOn(plugin, 'beginFile'),
    append: vi.spyOn(plugin, 'appendFile'),
    finish: vi.spyOn(plugin, 'finishFile'),
    abort: vi.spyOn(plugin, 'abortFile'),
    saved: () => phone.memory.get<File>(savedFileKey(name)),
  };
};

test('a file reaches the phone whole, in pieces that it can take', async () => {
  const phone = watchPhone();
  const whole = bytes(2.5 * MIB);
  expect(await deliverFile(name, new Blob([whole]))).toBe('downloaded');
  const offsets = () => phone.append.mock.calls.map(([{ offset }]) => offset);
  expect(offsets()).toEqual([0, MIB, 2 * MIB]);
  expect(phone.finish.mock.calls[0][0].byteLength).toBe(whole.length);
  const arrived = new Uint8Array(await (await phone.saved())!.arrayBuffer());
  expect(arrived.length).toBe(whole.length);
  expect(arrived.every((byte, index) => byte === whole[index])).toBe(true);
  expect(phone.abort).toHaveBeenCalledOnce();

  phone.append.mockClear();
  const body = streamOf(bytes(MIB + 28), bytes(5));
  await deliverStreamedFile({ fileName: name, type: '', body });
  expect(offsets()).toEqual([0, MIB, MIB + 28]);
  expect((await phone.saved())!.size).toBe(MIB + 33);
});

test('a cancelled or failed save leaves nothing behind', async () => {
  const phone = watchPhone();
  await phone.memory.set(SAVE_OUTCOME, 'cancelled');
  expect(await deliverFile(name, textFile())).toBe('cancelled');
  await phone.memory.set(SAVE_OUTCOME, 'failed');
  await expect(deliverFile(name, textFile())).rejects.toThrow('could not write');
  expect(phone.abort).toHaveBeenCalledTimes(2);
  expect(await phone.saved()).toBeUndefined();

  // Nothing was begun, so there is nothing to let go of.
  phone.begin.mockRejectedValueOnce(new Error('no room'));
  await expect(deliverFile(name, textFile())).rejects.toThrow('no room');
  expect(phone.abort).toHaveBeenCalledTimes(2);
});

test('a body that breaks off is not saved', async () => {
  const phone = watchPhone();
  async function* broken() {
    yield bytes(5);
    throw new Error('the journal is locked');
  }
  const file = { fileName: name, type: '', body: broken() };
  await expect(deliverStreamedFile(file)).rejects.toThrow('locked');
  expect(phone.finish).not.toHaveBeenCalled();
  expect(phone.abort).toHaveBeenCalledOnce();
});

const stubShareSheet = (share: () => Promise<void>) => {
  const canShare = vi.fn(() => true);
  vi.stubGlobal('navigator', { canShare, share });
  return canShare;
};
const refusal = (kind: string) => () => Promise.reject(new DOMException('no', kind));

let downloads: string[];
beforeEach(() => {
  downloads = [];
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLElement) {
    downloads.push((this as HTMLAnchorElement).download);
  });
});

test('a browser shares the file where it can, and downloads it otherwise', async () => {
  const share = vi.fn(async () => {});
  const canShare = stubShareSheet(share);
  expect(await deliverFile(name, textFile())).toBe('shared');
  stubShareSheet(refusal('AbortError'));
  expect(await deliverFile(name, textFile())).toBe('cancelled');
  expect(downloads).toEqual([]);

  stubShareSheet(refusal('NotAllowedError'));
  expect(await deliverFile(name, textFile())).toBe('downloaded');
  canShare.mockReturnValue(false);
  vi.stubGlobal('navigator', { canShare, share });
  expect(await deliverFile(name, textFile())).toBe('downloaded');
  vi.stubGlobal('navigator', {});
  const body = streamOf(bytes(3), bytes(4));
  expect(await deliverStreamedFile({ fileName: name, type: '', body })).toBe('downloaded');
  expect(downloads).toEqual([name, name, name]);
  expect(share).toHaveBeenCalledOnce();
});
