import type { Container, Texture } from 'pixi.js';
import type { EditRequest, FieldPlace, KeptField, TextEditor } from './textFields';

/** What the engine needs from its environment: a browser, or a test without a screen. */
export interface Platform {
  /** Milliseconds of the wall clock. */
  now(): number;
  /** Calls `callback` before the next frame is drawn, with the time in milliseconds. */
  requestFrame(callback: (time: number) => void): void;
  store: KeyValueStore;
  openSocket(url: string): RawSocket;
  /** Rejects if the file cannot be loaded. `progress` receives the share that has arrived, from 0 to 1. */
  fetchBytes(
    url: string,
    signal?: AbortSignal,
    fresh?: boolean,
    progress?: (share: number) => void,
  ): Promise<Uint8Array>;
  fetchJson(url: string, headers?: Record<string, string>): Promise<unknown>;
  loadPicture(url: string, signal?: AbortSignal, fresh?: boolean): Promise<Picture>;
  loadFont(name: string, url: string): Promise<void>;
  playAudio(url: string, options: AudioOptions): AudioChannel;
  /** Opens a text field over the stage for the player to type in. */
  editText(request: EditRequest): TextEditor;
  /**
   * Creates a text field that stays in the page while the player does not type, so that the browser can fill in saved
   * logins. Absent without a screen.
   */
  keepField?(request: EditRequest): KeptField;
  /**
   * Creates an invisible button that stays in the page. `onPress` is called when it is pressed by key or by a screen
   * reader. Absent without a screen.
   */
  keepButton?(label: string, onPress: () => void): KeptButton;
  /** Draws the display tree. Absent without a screen. */
  render?(root: Container): void;
  /** Uploads a texture to the graphics card before it is first drawn. Absent without a screen. */
  upload?(texture: Texture): void;
  /** Returns a texture that shows a part of a node as it looks now. Absent without a screen. */
  snapshot?(node: Container, x: number, y: number, width: number, height: number): Texture;
}

/** A decoded picture for the renderer. Without a screen `resource` is null. */
export interface Picture {
  width: number;
  height: number;
  resource: unknown;
}

export interface KeyValueStore {
  get(key: string): string | null;
  set(key: string, value: string): void;
  remove(key: string): void;
}

export interface KeptButton {
  /** Moves the button over an area of the stage. */
  place(area: Omit<FieldPlace, 'size'>): void;
  remove(): void;
}

export interface RawSocket {
  onopen: (() => void) | null;
  onmessage: ((data: Uint8Array) => void) | null;
  /** `code`: the WebSocket close code, if there is one. */
  onclose: ((code?: number) => void) | null;
  onerror: (() => void) | null;
  send(data: Uint8Array): void;
  close(): void;
}

export interface AudioOptions {
  /** How often the sound is played; 0 = endlessly. */
  loops: number;
  volume: number;
  rate: number;
  startTime: number;
  onEnd?: () => void;
}

export interface AudioChannel {
  volume: number;
  rate: number;
  pause(): void;
  resume(): void;
  stop(): void;
}

export let platform: Platform;

export function usePlatform(next: Platform): void {
  platform = next;
}
