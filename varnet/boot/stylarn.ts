import type { Fetch, ModuleRecord } from './loader';

const MARK = 'data-stylarn';
const TIME_OUT_MS = 100_000;
const LOOK_AGAIN_MS = 10;
/** A sheet that has just loaded applies a moment later. */
const APPLIED_MS = 7;

const linksTo = (address: string): HTMLLinkElement[] =>
  [...document.head.querySelectorAll('link')].filter(
    ({ href, rel }) => href === address && rel === 'stylesheet',
  );

function reasonOf(event: Event | string): Error {
  const error: unknown = event instanceof ErrorEvent ? event.error : undefined;
  return error instanceof Error ? error : new Error('Error loading CSS file.');
}

/** Resolves once the sheet of the link is in the page. */
function settled(link: HTMLLinkElement): Promise<void> {
  return new Promise((resolve, reject) => {
    const settle = (failure?: Error) => {
      clearTimeout(timeOut);
      clearInterval(looking);
      link.onload = null;
      link.onerror = null;
      setTimeout(() => (failure ? reject(failure) : resolve()), APPLIED_MS);
    };
    const timeOut = setTimeout(() => settle(new Error('Unable to load CSS')), TIME_OUT_MS);
    link.onerror = (event) => settle(reasonOf(event));

    let looking: ReturnType<typeof setInterval> | undefined;
    // `link.sheet` counts only after the load event: a sheet that fails has one, too, until its
    // error comes. In WebKit, `link.sheet` may come after the event.
    link.onload = () => {
      looking = setInterval(() => link.sheet && settle(), LOOK_AGAIN_MS);
      if (link.sheet) settle();
    };
  });
}

async function loadSheet(address: string): Promise<void> {
  const present = linksTo(address);
  const foreign = present.filter((link) => !link.hasAttribute(MARK));
  if (foreign.length > 0) {
    for (const link of foreign) link.setAttribute(MARK, '');
    return;
  }
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = address;
  link.setAttribute(MARK, '');
  const loading = settled(link);
  document.head.insertBefore(link, present[0] ?? null);
  try {
    await loading;
  } finally {
    for (const older of present) older.remove();
  }
}

/** Module loader plugin: puts style sheets into the page and leaves everything else to the loader. */
export async function fetch(module: ModuleRecord, load: Fetch): Promise<string> {
  if (!module.address.includes('.css')) return load(module);
  await loadSheet(module.address);
  return '';
}
