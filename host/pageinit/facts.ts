/** What the host tells a page's start script when it makes the window, as an argument of the page's process. */
export interface PageFacts {
  isWindows: boolean;
  isMainWindow: boolean;
  client: string;
  buildTime: number;
  /** That this client was started for, whatever was typed into its login page before. */
  server?: string;
  h5appPreload?: string;
}

const PREFIX = '--pellin-page=';

export function factsArgument(facts: PageFacts): string {
  return PREFIX + encodeURIComponent(JSON.stringify(facts));
}

export function readFacts(argv: string[]): PageFacts {
  const argument = argv.find((item) => item.startsWith(PREFIX));
  if (!argument) throw new Error('This page was not opened by the window factory');
  return JSON.parse(decodeURIComponent(argument.slice(PREFIX.length)));
}
