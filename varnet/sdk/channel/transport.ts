import type { ChannelMessage } from './messages';

/** Where an app's page is, as the channel itself knows it. */
export interface PageLocation {
  origin: string;
  href: string;
}

/** The element in which an app runs, and the way of messages to and from its page. */
export interface Transport {
  readonly element: HTMLElement;
  /** Names the way in reports of failures. */
  readonly name: 'Iframe' | 'Webview';
  canSend(): boolean;
  send(message: ChannelMessage): void;
  /** Hears nobody but the app's own page; answers how to stop. */
  listen(hear: (message: ChannelMessage) => void): () => void;
  location(): PageLocation;
  /** Ends what the element keeps open beside itself. */
  close(): void;
}

export interface TransportOptions {
  container: Element;
  url: string;
  childOrigin: string;
  className?: string;
  hasDevices: boolean;
  onLoad(): void;
}

export const NO_ORIGIN = 'null';

/** The origin of an address that is opened from this page, or "null" for one that has none. */
export function originOf(address: string): string {
  return URL.canParse(address, location.href) ? new URL(address, location.href).origin : NO_ORIGIN;
}

/**
 * What the element really loads. An address without an origin can be a script, which would run as part
 * of this page, or a file of the user.
 */
export const loadable = ({ url, childOrigin }: Pick<TransportOptions, 'url' | 'childOrigin'>) =>
  childOrigin === NO_ORIGIN ? 'about:blank' : url;
