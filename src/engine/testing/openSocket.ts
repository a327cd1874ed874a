/*
 * Wraps a `ws` socket in the `RawSocket` interface by passing its events to handler properties.
 */
import { WebSocket } from 'ws';
import type { RawSocket } from '../Platform';

/** Connects a game without a browser to a real server. */
export function openSocket(url: string): RawSocket {
  const socket = new WebSocket(url);
  const raw: RawSocket = {
    onopen: null,
    onmessage: null,
    onclose: null,
    onerror: null,
    send: (data) => socket.send(data),
    close: () => socket.close(),
  };
  // Each handler is looked up when its event arrives, so the caller can set it after this function
  // returns.
  socket.on('open', () => raw.onopen?.());
  socket.on('message', (data: Buffer) => raw.onmessage?.(new Uint8Array(data)));
  socket.on('close', (code) => raw.onclose?.(code));
  socket.on('error', () => raw.onerror?.());
  return raw;
}
