import { timer } from '../Timers';
import type { AudioChannel, AudioOptions, KeyValueStore, Picture, Platform, RawSocket } from '../Platform';
import type { EditRequest, TextEditor } from '../textFields';

/** Milliseconds that every sound lasts. */
const SOUND_MS = 1000;

interface PlayedAudio extends AudioOptions {
  url: string;
  playing: boolean;
}

/** The client's end of a socket. A test plays the server: it reads `sent` and calls the `on…` handlers. */
export class HeadlessSocket implements RawSocket {
  onopen: (() => void) | null = null;
  onmessage: ((data: Uint8Array) => void) | null = null;
  onclose: ((code?: number) => void) | null = null;
  onerror: (() => void) | null = null;
  readonly sent: Uint8Array[] = [];
  closed = false;

  constructor(readonly url: string) {}

  send(data: Uint8Array): void {
    this.sent.push(data);
  }

  close(): void {
    this.closed = true;
  }
}

/** An environment without a screen. Tests control the time, files, storage, sockets and keyboard. */
export class HeadlessPlatform implements Platform {
  time = 1_800_000_000_000;
  readonly values = new Map<string, string>();
  readonly sockets: HeadlessSocket[] = [];
  readonly audio: PlayedAudio[] = [];
  files: (url: string) => Uint8Array | string | null = () => null;
  /** The text field that the player types in. */
  editing: EditRequest | null = null;

  readonly store: KeyValueStore = {
    get: (key) => this.values.get(key) ?? null,
    set: (key, value) => void this.values.set(key, value),
    remove: (key) => void this.values.delete(key),
  };

  now(): number {
    return this.time;
  }

  requestFrame(): void {}

  openSocket(url: string): RawSocket {
    const socket = new HeadlessSocket(url);
    this.sockets.push(socket);
    return socket;
  }

  fetchBytes(url: string): Promise<Uint8Array> {
    const file = this.files(url);
    if (file === null) return Promise.reject(new Error('404'));
    return Promise.resolve(typeof file === 'string' ? new TextEncoder().encode(file) : file);
  }

  async fetchJson(url: string): Promise<unknown> {
    return JSON.parse(new TextDecoder().decode(await this.fetchBytes(url)));
  }

  /** Reads only the size, from the header of a PNG file. */
  async loadPicture(url: string): Promise<Picture> {
    const bytes = await this.fetchBytes(url);
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const isPng = bytes.length > 24 && view.getUint32(0) === 0x89504e47;
    return { width: isPng ? view.getUint32(16) : 64, height: isPng ? view.getUint32(20) : 64, resource: null };
  }

  loadFont(): Promise<void> {
    return Promise.resolve();
  }

  /** Stores the text field in `editing`, where a test plays the player who types. */
  editText(request: EditRequest): TextEditor {
    this.editing = request;
    return {
      place() {},
      close: () => {
        this.editing = null;
        request.onClose();
      },
    };
  }

  /**
   * Records a sound in `audio`, where tests see whether it is playing. Endless sounds never end; all others end after
   * `SOUND_MS`, unless they are paused or stopped then.
   */
  playAudio(url: string, options: AudioOptions): AudioChannel {
    const played: PlayedAudio = { url, ...options, playing: true };
    this.audio.push(played);
    const end = () => {
      if (!played.playing) return;
      played.playing = false;
      played.onEnd?.();
    };
    // `loops` says how often the sound is played; 0 means endlessly.
    const isEndless = !played.loops;
    if (!isEndless) timer.once(SOUND_MS, played, end);
    return {
      get volume() {
        return played.volume;
      },
      set volume(value: number) {
        played.volume = value;
      },
      get rate() {
        return played.rate;
      },
      set rate(value: number) {
        played.rate = value;
      },
      pause: () => (played.playing = false),
      resume: () => (played.playing = true),
      stop: () => (played.playing = false),
    };
  }
}
