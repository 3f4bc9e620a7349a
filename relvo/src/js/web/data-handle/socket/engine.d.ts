// What the socket library has inside, and its types don't tell.

declare module 'engine.io-client/lib/transports/index.js' {
  /** The parts of a WebSocket that a transport uses. */
  export interface EngineSocket {
    binaryType: string;
    onopen: (() => void) | null;
    onclose: (() => void) | null;
    onerror: ((event?: unknown) => void) | null;
    onmessage: ((event: { data: unknown }) => void) | null;
    send(data: string | ArrayBuffer): void;
    close(): void;
  }

  class WebSocketTransport {
    constructor(options: { query: Record<string, string> });
    query: Record<string, string>;
    /**
     * Typed by the few members above, so any object that has them will do, not just the browser's
     * WebSocket.
     */
    ws: EngineSocket;
    uri(): string;
    doOpen(): void;
    addEventListeners(): void;
    onPacket(packet: { type: string; data: unknown }): void;
  }

  // The values are classes, not instances, so they can be extended. `websocket` is named apart to
  // be known as present, whatever the compiler assumes of other keys.
  const transports: Record<string, typeof WebSocketTransport> & {
    websocket: typeof WebSocketTransport;
  };
  export default transports;
}

declare module 'socket.io-parser' {
  class Decoder {
    add(data: unknown): void;
    emit(event: 'decoded', packet: object): void;
  }
  const parser: { Encoder: new () => object; Decoder: typeof Decoder };
  export default parser;
}
