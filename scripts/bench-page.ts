/*
 * Opens a Chromium page for a benchmark. The script is bundled in memory, and a route answers for
 * the page's address, so no server is needed.
 */
import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from './browser';
import { compile } from './build/bundle';

const ADDRESS = 'https://page.test/';

interface BenchPage {
  browser: Browser;
  page: Page;
  /** Loads the page anew; what it stored stays. */
  reload(): Promise<void>;
}

/** Opens an empty page with one script in it, built as the client's are. */
export async function openBenchPage(file: string): Promise<BenchPage> {
  // `compile` lays these options over the shared ones key by key, not deeply: this `loader`
  // replaces the shared one, so the picture types are listed again.
  const { outputFiles } = await compile({
    to: 'out/bench',
    script: `import ${JSON.stringify(file)}`,
    options: {
      define: { 'process.env.NODE_ENV': '"production"' },
      loader: { '.css': 'empty', '.svg': 'dataurl', '.png': 'dataurl', '.gif': 'dataurl' },
    },
  });
  const content = outputFiles.find(({ path }) => path.endsWith('.js'))?.text ?? '';
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  const body = '<!doctype html><meta charset="utf-8">';
  // This has to stand before the first load, since the route itself supplies the document.
  await page.route(`${ADDRESS}**`, (route) => route.fulfill({ contentType: 'text/html', body }));
  const reload = async () => {
    await page.goto(ADDRESS);
    // Navigation discards the earlier document with its script, so each load adds it again.
    await page.addScriptTag({ content });
  };
  await reload();
  return { browser, page, reload };
}
