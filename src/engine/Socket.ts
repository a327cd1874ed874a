import { EventDispatcher } from './EventDispatcher';
import { platform, type RawSocket } from './Platform';

/** A connection for binary messages. Events: 'open', 'message' (bytes), 'close' (code), 'error'. */
export class Socket extends EventDispatcher {
  connected = false;
  private raw: RawSocket | null = null;

  /** Opens a connection in place of an earlier one, which then sends no more events. */
  connect(url: string): void {
    this.clean();
    let raw: RawSocket;
    try {
      raw = platform.openSocket(url);
    } catch (error) {
      this.event('error', error);
      return;
    }
    this.raw = raw;
    raw.onopen = () => {
      this.connected = true;
      this.event('open');
    };
    raw.onmessage = (data) => this.event('message', data);
    raw.onerror = () => this.event('error');
    raw.onclose = (code) => {
      this.clean();
      this.event('close', code);
    };
  }

  send(data: Uint8Array): boolean {
    if (!this.connected || !this.raw) return false;
    this.raw.send(data);
    return true;
  }

  /** Closes the connection without sending a 'close' event. */
  clean(): void {
    const raw = this.raw;
    this.raw = null;
    this.connected = false;
    if (!raw) return;
    raw.onopen = raw.onmessage = raw.onclose = raw.onerror = null;
    raw.close();
  }
}
