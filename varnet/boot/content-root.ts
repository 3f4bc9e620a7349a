/** The folder with the libraries and icons: beside the page's own when it is opened from files. */
export function contentRoot({ host, origin }: Pick<Location, 'host' | 'origin'>): string {
  return host ? `${origin}/fed/web-cdn` : '../cdn';
}

/** The script that says what lies there. */
export const contentConfig = (buildDate: string): string =>
  `${contentRoot(location)}/config/2.3.0/config.js?${buildDate}`;
