/** The last things searched for. Nothing stores them: they go with the page. */
const MOST = 5;

let recent = $state.raw<readonly string[]>([]);

export const recentSearches = () => recent;

export const recordRecentSearch = (text: string) => {
  const query = text.trim();
  // Whoever types or deletes slowly has searched for the beginning of the word, too.
  if (!query || recent[0]?.startsWith(query)) return;
  const others = recent.filter((other) => !query.startsWith(other));
  recent = [query, ...others].slice(0, MOST);
};
