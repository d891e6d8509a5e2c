/** The last things searched for. Nothing stores them: they go with the page. */
const MOST = 5;

let recent = $state.raw<readonly string[]>([]);

export const recentSearches = () => recent;

export const recordRecentSearch = (text: string) => {
  const query = text.trim();
  if (query) recent = [query, ...recent.filter((other) => other !== query)].slice(0, MOST);
};
