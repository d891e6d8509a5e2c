/** Derives one key away from the screen, and is gone afterwards with all that it had in memory. */
import { errorText } from '#lib/data/rules/errorText.ts';
import {
  computeArgon2id,
  type KeyDerivationReply,
  type KeyDerivationRequest,
} from '#lib/lock/keys/argon2id.ts';

const answer = (reply: KeyDerivationReply, moved: Transferable[] = []) =>
  postMessage(reply, { transfer: moved });

addEventListener('message', async ({ data }: MessageEvent<KeyDerivationRequest>) => {
  try {
    const key = await computeArgon2id(data);
    answer({ ok: true, key }, [key.buffer]);
  } catch (error) {
    answer({ ok: false, error: errorText(error) });
  }
});
