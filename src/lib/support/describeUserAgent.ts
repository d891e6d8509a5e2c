/** Which browser, system and device the app runs on, as far as the browser tells. */

interface HighEntropyValues {
  readonly platform: string;
  readonly platformVersion: string;
  readonly fullVersionList: readonly { readonly brand: string; readonly version: string }[];
  readonly model: string;
  readonly architecture: string;
  readonly bitness: string;
}

/**
 * Each hint may be absent, and an empty object stands for no hints at all, so readers need a
 * fallback for every field.
 */
type Hints = Partial<HighEntropyValues>;

/** `navigator.userAgentData`, which only some browsers have. */
export interface UserAgentData {
  getHighEntropyValues(names: readonly (keyof HighEntropyValues)[]): Promise<Hints>;
}

export interface UserAgentDescription {
  readonly browser: string;
  readonly os: string;
  /** Empty where nothing tells it. */
  readonly device: string;
}

const UNKNOWN = '?';

/**
 * Waits for the hints, then works out each part by itself: from the hints where they say enough,
 * else from the user agent text. An empty model hint counts as none, hence || and not ??.
 */
export const describeUserAgent = async (
  userAgent: string,
  data?: UserAgentData,
): Promise<UserAgentDescription> => {
  const hints = await readHints(data);
  return {
    browser: describeBrowser(userAgent, hints),
    os: describeSystem(userAgent, hints),
    device: hints.model || deviceIn(userAgent),
  };
};

const readHints = async (data?: UserAgentData): Promise<Hints> => {
  try {
    // Without the API the optional call gives undefined, which becomes an empty object below.
    const hints = await data?.getHighEntropyValues([
      'platform',
      'platformVersion',
      'fullVersionList',
      'model',
      'architecture',
      'bitness',
    ]);
    return hints ?? {};
  } catch {
    // A refusal must not cost the person the report; the user agent text still describes the
    // browser.
    return {};
  }
};

const firstGroup = (pattern: RegExp, text: string) => pattern.exec(text)?.[1];

// Browser

const BROWSERS = [
  ['Firefox', /Firefox\/([\d.]+)/],
  ['Microsoft Edge', /Edg\/([\d.]+)/],
  ['Chrome', /Chrome\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+).*Safari\//],
] as const;

const describeBrowser = (userAgent: string, { fullVersionList = [] }: Hints) => {
  // An Android WebView marks itself with "; wv)". This comes ahead of the hints and gives the bare
  // Chrome number, such as "124.0.6367.82", without a name.
  if (userAgent.includes('; wv)')) return firstGroup(/Chrome\/([\d.]+)/, userAgent) ?? UNKNOWN;
  // Beside its own name a browser gives that of its engine, and a made-up one.
  const brand =
    fullVersionList.find((entry) => !/not.?a.?brand|^chromium$/i.test(entry.brand)) ??
    fullVersionList.find((entry) => /chromium/i.test(entry.brand));
  // The list may hold "Chromium", "Google Chrome" and "Not-A.Brand": the first search skips the
  // engine and the filler and finds "Google Chrome". With "Chromium" alone, the second search
  // takes that.
  if (brand) return `${brand.brand} ${brand.version}`;
  // The order decides: Edge's text also contains "Chrome/", so Edge has to be tried before Chrome.
  for (const [name, pattern] of BROWSERS) {
    const version = firstGroup(pattern, userAgent);
    if (version) return `${name} ${version}`;
  }
  return UNKNOWN;
};

// System

const describeSystem = (userAgent: string, hints: Hints) => {
  const build = firstGroup(/Build\/([^;)\s]+)/, userAgent);
  const { name, version } = nameSystem(userAgent, hints);
  // Parts that nothing tells are undefined and drop out below. Android 14 with only a build gives
  // "Android 14 (build UQ1A.240205.004)"; with no parts there are no brackets.
  const details = [build && `build ${build}`, version, architectureOf(userAgent, hints)];
  const known = details.filter(Boolean);
  return known.length > 0 ? `${name} (${known.join(', ')})` : name;
};

const nameSystem = (
  userAgent: string,
  { platform, platformVersion }: Hints,
): { name: string; version?: string } => {
  // Needs both hints. Version "15.0.0" parses to 15 and gives Windows 11, "10.0.0" gives Windows
  // 10; the full number goes into the brackets.
  if (platform === 'Windows' && platformVersion) {
    // Windows counts on as 10 in the browser's text; only this number tells the two apart.
    const isEleven = parseInt(platformVersion, 10) >= 13;
    return { name: isEleven ? 'Windows 11' : 'Windows 10', version: platformVersion };
  }
  if (platform && platformVersion) return { name: `${platform} ${platformVersion}` };
  // Has to come before the Linux check, since Android's text names Linux as well.
  const android = firstGroup(/Android (\d+(?:\.\d+)*)/, userAgent);
  if (android) return { name: `Android ${android}` };
  // Has to come before the Mac check, since an iPhone's text says "like Mac OS X". "17_4_1"
  // becomes "17.4.1".
  const ios = firstGroup(/(?:iPhone OS|iPad OS|CPU OS) (\d+(?:_\d+)*)/, userAgent);
  if (ios) return { name: `iOS ${ios.replaceAll('_', '.')}` };
  const windows = firstGroup(/Windows NT ([\d.]+)/, userAgent);
  if (windows) return { name: 'Windows', version: `NT ${windows}` };
  if (userAgent.includes('Mac OS X')) return { name: 'macOS' };
  if (userAgent.includes('CrOS')) return { name: 'ChromeOS' };
  if (userAgent.includes('Linux')) return { name: 'Linux' };
  // Reached when the text names no system; a platform hint without a version still serves as the
  // name.
  return { name: platform || UNKNOWN };
};

const architectureOf = (userAgent: string, { architecture, bitness = '' }: Hints) => {
  // Joins the two hints in the usual spelling: "x86" and "64" give "x86_64", "arm" and "64" give
  // "arm64".
  if (architecture)
    return `${architecture}${architecture === 'x86' && bitness ? '_' : ''}${bitness}`;
  // An Android browser names a processor there that the phone doesn't have.
  if (/Android \d/.test(userAgent)) return undefined;
  return firstGroup(/\b(x86_64|x64|aarch64|arm64|i686)\b/, userAgent);
};

// Device

/** What browsers write in place of a model that they keep to themselves. */
const NO_MODELS = ['', 'Mobile', 'K'];

const deviceIn = (userAgent: string) => {
  // Takes what stands between the Android version and the next semicolon or bracket: " Pixel 7
  // Build/UQ1A.240205.004" is cut to "Pixel 7". In "Android 10; K" it finds "K", which the list
  // above rules out.
  const model = firstGroup(/Android [\d.]+;([^;)]*)/, userAgent)
    ?.replace(/ Build\/.*/, '')
    .trim();
  if (model && !NO_MODELS.includes(model)) return model;
  return firstGroup(/\b(iPhone|iPad)\b/, userAgent) ?? '';
};
