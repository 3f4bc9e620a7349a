import type { OutgoingHttpHeaders } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import type { FrameLocator, Page } from 'playwright-core';
import type { RunningServer } from '../../server/index';
import { ownCertificate } from '../../server/wire/certificate';
import type { App } from '../../server/world/apps';

export interface Visit {
  method: string;
  /** With everything behind the "?". */
  path: string;
  cookies: string;
  agent: string;
  /** What a form has sent. */
  body: string;
}

interface Answer {
  status?: number;
  headers?: OutgoingHttpHeaders;
  body?: string | Buffer;
}

/** A page's HTML, a whole answer, or what makes one of a visit. */
type SitePage = string | Answer | ((visit: Visit) => string | Answer);

export interface WebProgram {
  /** As `https://wiki.localhost:12345`: a site of its own. */
  address: string;
  /** By path, without what stands behind the "?". Tests add their own. */
  pages: Record<string, SitePage>;
  /** Every request so far. */
  visits: Visit[];
  close(): Promise<void>;
}

/** One session cookie of each kind that programs set. */
const SESSION = [
  'plain=1; Path=/; HttpOnly',
  'none=1; Path=/; Secure; HttpOnly; SameSite=None',
  'lax=1; Path=/; HttpOnly; SameSite=Lax',
  'strict=1; Path=/; HttpOnly; SameSite=Strict',
];

const title = (name: string) => `<!doctype html><meta charset="utf-8"><title>${name}</title>`;

/** Says which cookies have come with the visit, and offers what programs offer everywhere. */
const home = ({ cookies }: Visit) => `${title('Home')}
<h1>Home</h1><output id="session">${cookies}</output>
<a id="next" href="/">Next</a>
<form id="login" method="post" action="/login"><input name="user" autofocus><button>Log in</button></form>
<form id="save" method="post" action="/"><input name="text"><button>Save</button></form>`;

const PAGES: Record<string, SitePage> = {
  '/': home,
  '/login': { status: 302, headers: { location: '/', 'set-cookie': SESSION } },
  '/logout': {
    status: 302,
    headers: {
      location: '/',
      'set-cookie': SESSION.map((cookie) => cookie.replace('=1;', '=; Max-Age=0;')),
    },
  },
  '/no-frames': {
    headers: { 'x-frame-options': 'DENY' },
    body: `${title('No frames')}<h1>No frames</h1>`,
  },
  '/no-ancestors': {
    headers: { 'content-security-policy': "frame-ancestors 'none'; img-src 'self'" },
    body: `${title('No ancestors')}<h1>No ancestors</h1>`,
  },
  '/editor': `${title('Editor')}<h1>Editor</h1><textarea autofocus></textarea>
<a id="away" href="/">Away</a><a id="top" href="/" target="_top">To the top</a>
<script>onbeforeunload = (event) => { if (document.querySelector('textarea').value) event.preventDefault(); }</script>`,
  '/frames': `${title('Frames')}
<iframe name="menu" src="/menu"></iframe><iframe name="content" src="/content"></iframe>`,
  '/menu': `${title('Menu')}<h1>Menu</h1>
<a id="beside" href="/content?beside" target="content">Beside</a>
<button id="opens" onclick="window.open('/content?opened', 'content')">Open beside</button>
<button id="window" onclick="window.open('/content?window', '_blank')">Open a window</button>`,
  '/content': ({ path }) => `${title('Content')}<h1>Content</h1><output>${path}</output>`,
};

/** A web program as organisations run them, by https at `NAME.localhost`. Clients trust it as they trust the server. */
export async function startProgram(name = 'wiki'): Promise<WebProgram> {
  const { pem } = await ownCertificate(
    fileURLToPath(new URL('../../.data/server', import.meta.url)),
  );
  const pages = { ...PAGES };
  const visits: Visit[] = [];
  const server = createServer({ key: pem, cert: pem }, async (request, response) => {
    const { method = '', url = '', headers } = request;
    const { cookie: cookies = '', 'user-agent': agent = '' } = headers;
    const visit = { method, path: url, cookies, agent, body: await text(request) };
    visits.push(visit);
    const page = pages[url.replace(/\?.*/, '')] ?? { status: 404 };
    const made = typeof page === 'function' ? page(visit) : page;
    const answer = typeof made === 'string' ? { body: made } : made;
    response.writeHead(answer.status ?? 200, { 'content-type': 'text/html', ...answer.headers });
    response.end(answer.body);
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  return {
    address: `https://${name}.localhost:${(server.address() as AddressInfo).port}`,
    pages,
    visits,
    async close() {
      server.closeAllConnections();
      await new Promise((done) => server.close(done));
    },
  };
}

/** Puts a page among the organisation's apps, as a tool under "办公". Users see it from their next login on. */
export function addApp(server: RunningServer, name: string, page: string): void {
  const [app] = server.world.apps.values();
  server.world.apps.set(name, { ...(app as App), id: name, name, page, pinned: false });
}

/** Opens an app from the workbench, as its user does. */
export async function openApp(page: Page, name: string): Promise<FrameLocator> {
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  const tab = (label: string) =>
    page.locator('.workbench').getByRole('tab', { name: label, exact: true });
  await tab('工作台').click();
  await tab('办公').click();
  await page.locator(`[data-app-id="${name}"]`).first().click();
  return page.frameLocator('.workbench-pane:not([inert]) iframe');
}
