/** The only addresses that the phone may open the app at. */

const ROUTES: readonly RegExp[] = [
  /^\/settings\/reminders(\/[a-z0-9-]+)?$/,
  /^\/care\/doses\?add=1&reminder=[a-z0-9-]+$/,
  /^\/entry\/new\/\d+$/,
  /^\/entry\/new\/today(\?seedMood=[1-5])?$/,
  /^\/wrapped\/(week|month|year)$/,
  /^\/on-this-day(\?lookback=(month|sixMonths|year))?$/,
];

export const isValidLaunchRoute = (route: string) => ROUTES.some((form) => form.test(route));
