export interface SdkIframeProps {
  id: string;
  url?: string;
  title?: string;
  /** Keeps the app loaded, out of sight. */
  hide?: boolean;
  visible?: boolean;
  hideHead?: boolean;
  /** Milliseconds until an app that says nothing counts as failed. */
  timeout?: number;
  heartbeat?: number;
  loading?: boolean;
  onClose?: () => void;
}

/** The frame of one web app. The host of web apps isn't part of this build, so there is none. */
export function SdkIframe(_props: SdkIframeProps) {
  return null;
}
