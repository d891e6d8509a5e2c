/** Fills a cache, with all files or none: a release that lacks one would break without a network. */

/** Hosts answer unknown addresses with the start page, also while a release is still being copied. */
const isStandIn = ({ url }: Request, answer: Response) =>
  !/(\/|\.html)$/.test(new URL(url).pathname) &&
  (answer.headers.get('content-type') ?? '').startsWith('text/html');

const load = async (request: Request) => {
  const answer = await fetch(request);
  if (!answer.ok || isStandIn(request, answer)) throw new Error(`${request.url} is not there`);
  return new Response(await answer.blob(), answer);
};

export const storeFiles = async (cache: Cache, requests: readonly Request[]) => {
  const answers = await Promise.all(requests.map(load));
  await Promise.all(answers.map((answer, index) => cache.put(requests[index], answer)));
};
