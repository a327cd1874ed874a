import type { Container, Texture } from 'pixi.js';

/** What the engine needs of the machine under it. Tests and the server-less runs bring their own. */
export interface Platform {
  /** Milliseconds of the wall clock. */
  now(): number;
  /** Calls back before the next picture, with a time in milliseconds. */
  requestFrame(callback: (time: number) => void): void;
  store: KeyValueStore;
  openSocket(url: string): RawSocket;
  /** Rejects when the file cannot be had. */
  fetchBytes(url: string, signal?: AbortSignal, fresh?: boolean): Promise<Uint8Array>;
  fetchJson(url: string, headers?: Record<string, string>): Promise<unknown>;
  loadPicture(url: string, signal?: AbortSignal, fresh?: boolean): Promise<Picture>;
  loadFont(name: string, url: string): Promise<void>;
  playAudio(url: string, options: AudioOptions): AudioChannel;
  /** Lets the player write at a place of the stage. */
  editText(request: EditRequest): TextEditor;
  /** Puts a field in the page before anybody writes there, so that the browser can fill it in; absent without a screen. */
  keepField?(request: EditRequest): KeptField;
  /** Draws the tree; absent without a screen. */
  render?(root: Container): void;
  /** Gives a picture to the graphics card before it is first drawn; absent without a screen. */
  upload?(texture: Texture): void;
  /** A picture of a part of a node; absent without a screen. */
  snapshot?(node: Container, x: number, y: number, width: number, height: number): Texture;
}

/** A decoded picture that the renderer can take; without a screen only its size. */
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

/** Where a field lies, and how large its letters are, in stage units. */
export interface FieldPlace {
  x: number;
  y: number;
  width: number;
  height: number;
  size: number;
}

/** What browsers may keep of a field, in their own words. */
export type Autocomplete = '' | 'username' | 'current-password' | 'new-password';

export interface EditRequest extends FieldPlace {
  /** The field's name for screen readers and scripts. */
  label: string;
  text: string;
  font: string;
  color: string;
  align: 'left' | 'center' | 'right';
  multiline: boolean;
  password: boolean;
  /** In characters, as the player counts them. */
  maxLength: number;
  keyboard: string;
  /** What is written takes the place of the whole text. */
  isSuggestion: boolean;
  autocomplete: Autocomplete;
  /** Kept fields with the same one belong together. */
  form: object;
  /** The player wrote; answers what may stand there. */
  onInput(text: string): string;
  /** Enter, in a field of one line. */
  onEnter(): void;
  /** The player goes on to the next field, or back; says whether there is one. */
  onTab(back: boolean): boolean;
  /** The player has come to a kept field by himself; says whether he may write there. */
  onFocus(): boolean;
  onClose(): void;
}

export interface TextEditor {
  /** Called with every frame: the field may have moved, or the page around it. */
  place(at: FieldPlace): void;
  close(): void;
}

export interface KeptField {
  /** What the game has written there. */
  text: string;
  place(at: FieldPlace): void;
  edit(at: FieldPlace): TextEditor;
  /** Its form is used: the browser may offer to keep it. */
  submit(): void;
  remove(): void;
}

export interface RawSocket {
  onopen: (() => void) | null;
  onmessage: ((data: Uint8Array) => void) | null;
  /** With the line's own reason, if it tells one. */
  onclose: ((code?: number) => void) | null;
  onerror: (() => void) | null;
  send(data: Uint8Array): void;
  close(): void;
}

export interface AudioOptions {
  /** 0 = endless. */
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
