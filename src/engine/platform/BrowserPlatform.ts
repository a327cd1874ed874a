import { type Container, Rectangle, type Texture, Ticker, type WebGLRenderer } from 'pixi.js';
import type {
  AudioChannel,
  AudioOptions,
  EditRequest,
  FieldPlace,
  KeptField,
  KeyValueStore,
  Picture,
  Platform,
  RawSocket,
  TextEditor,
} from '../Platform';
import { overPicture } from '../overPicture';
import { redraw } from '../redraw';
import { stage } from '../Stage';
import { BrowserAudio } from './BrowserAudio';
import { hasChanged, refreshPictures } from './changes';
import { createRenderer } from './createRenderer';
import { download } from './download';
import { KeptPageField, PageField, type Surroundings } from './PageField';
import { steadyNow } from './steadyNow';

const MAX_PIXEL_RATIO = 2;
/** Timers go on slowly while the page is hidden and the device offers no frames. */
const HIDDEN_FRAME_MS = 1000;
/** So long after the writing a keyboard may still slide away. */
const KEYBOARD_LEAVES_MS = 1000;

/** The game in a web page, drawn on a canvas that fills its parent. */
export class BrowserPlatform implements Platform, Surroundings {
  readonly store: KeyValueStore = {
    get: (key) => localStorage.getItem(key),
    set: (key, value) => localStorage.setItem(key, value),
    remove: (key) => localStorage.removeItem(key),
  };

  private renderer: WebGLRenderer | null = null;
  private frameCallback: ((time: number) => void) | null = null;
  private frameRequest = 0;
  private frameTimeout = 0;
  private picturesLost = false;
  private isLastUnseen = false;
  private readonly audio = new BrowserAudio();
  /** The size that counts, as the page lies: what a keyboard takes of it for a while stays. */
  private room = [1, 1];
  private size = '';
  private hasKeyboard = false;
  private keyboardLeaves = 0;
  /** So many pixels the picture has moved up, away from the keyboard. */
  private raised = 0;

  now(): number {
    return steadyNow();
  }

  requestFrame(callback: (time: number) => void): void {
    this.frameCallback = callback;
    const run = () => {
      this.frameCallback = null;
      callback(performance.now());
    };
    if (document.hidden) this.frameTimeout = window.setTimeout(run, HIDDEN_FRAME_MS);
    else this.frameRequest = requestAnimationFrame(run);
  }

  /** Makes the canvas and hands the device's input to the stage. */
  async start(parent: HTMLElement, background = '#10151c'): Promise<void> {
    const [width, height] = this.measure(parent);
    this.renderer = await createRenderer(background, ...pixelsOf(width, height));
    const canvas = this.renderer.canvas as HTMLCanvasElement;
    Object.assign(canvas.style, { display: 'block', position: 'relative', touchAction: 'none' });
    // Phones take the graphics card away from pages that rest, with all that was drawn for later.
    canvas.addEventListener('webglcontextrestored', () => {
      // By itself it remembers what the old card had in its later units: boxes would stay black.
      this.renderer!.resetState();
      redraw.needed = this.picturesLost = true;
    });
    parent.append(canvas);
    this.fit(parent, canvas);
    new ResizeObserver(() => this.fit(parent, canvas)).observe(parent);
    window.visualViewport!.addEventListener('resize', () => this.raise(0));
    this.listen(canvas);
  }

  get canvas(): HTMLCanvasElement | null {
    return (this.renderer?.canvas as HTMLCanvasElement) ?? null;
  }

  get pixi(): WebGLRenderer | null {
    return this.renderer;
  }

  render(root: Container): void {
    if (document.hidden || !this.renderer) return;
    root.enableRenderGroup();
    const isNew = redraw.needed || hasChanged(root.renderGroup);
    // Some browsers show a picture only when the next one is drawn.
    if (isNew || this.isLastUnseen) {
      this.isLastUnseen = isNew;
      redraw.needed = false;
      refreshPictures(root.renderGroup, this.picturesLost);
      this.picturesLost = false;
      this.renderer.render({ container: root });
    }
    Ticker.system.update();
  }

  upload(texture: Texture): void {
    this.renderer?.texture.initSource(texture.source);
  }

  snapshot(node: Container, x: number, y: number, width: number, height: number): Texture {
    const wasGroup = node.isRenderGroup;
    const texture = this.renderer!.textureGenerator.generateTexture({
      target: node,
      frame: new Rectangle(x, y, width, height),
      resolution: stage.scale,
    });
    if (!wasGroup) node.disableRenderGroup();
    return texture;
  }

  openSocket(url: string): RawSocket {
    const socket = new WebSocket(url);
    socket.binaryType = 'arraybuffer';
    const raw: RawSocket = {
      onopen: null,
      onmessage: null,
      onclose: null,
      onerror: null,
      send: (data) => socket.send(data as Uint8Array<ArrayBuffer>),
      close: () => socket.close(),
    };
    socket.onopen = () => raw.onopen?.();
    socket.onmessage = (event) => raw.onmessage?.(new Uint8Array(event.data as ArrayBuffer));
    socket.onclose = ({ code }) => raw.onclose?.(code);
    socket.onerror = () => raw.onerror?.();
    return raw;
  }

  fetchBytes(url: string, signal?: AbortSignal, fresh?: boolean): Promise<Uint8Array> {
    return download(url, { signal, cache: fresh ? 'reload' : 'default' });
  }

  async fetchJson(url: string, headers?: Record<string, string>): Promise<unknown> {
    return JSON.parse(new TextDecoder().decode(await download(url, { headers })));
  }

  /** An image element keeps the compressed file, so a picture can go back to the graphics card at any time. */
  async loadPicture(url: string, signal?: AbortSignal, fresh?: boolean): Promise<Picture> {
    const file = URL.createObjectURL(new Blob([(await this.fetchBytes(url, signal, fresh)) as BlobPart]));
    const image = new Image();
    image.src = file;
    await image.decode().finally(() => URL.revokeObjectURL(file));
    return { width: image.naturalWidth, height: image.naturalHeight, resource: image };
  }

  async loadFont(name: string, url: string): Promise<void> {
    document.fonts.add(await new FontFace(name, await download(url)).load());
  }

  playAudio(url: string, options: AudioOptions): AudioChannel {
    return this.audio.play(url, options);
  }

  editText(request: EditRequest): TextEditor {
    return new PageField(request, this).edit(request);
  }

  keepField(request: EditRequest): KeptField {
    return new KeptPageField(request, this);
  }

  writingBegins(): void {
    clearTimeout(this.keyboardLeaves);
    this.hasKeyboard = isPhone();
  }

  writingEnds(): void {
    this.keyboardLeaves = window.setTimeout(() => this.takeRoom(), KEYBOARD_LEAVES_MS);
  }

  /** Moves the picture where the keyboard hides the field. */
  spotOf({ x, y, width, height }: FieldPlace, isWritten: boolean) {
    const screen = window.visualViewport!;
    const onPage = () => overPicture(this.canvas!.getBoundingClientRect(), x, y);
    const { pixel, top } = onPage();
    const length = Math.min((stage.turned ? width : height) * pixel, screen.height);
    const above = top - screen.offsetTop;
    const below = screen.height - length - above;
    if (isWritten && (above < 0 || below < 0)) this.raise((above - below) / 2);
    return { ...onPage(), length };
  }

  /** The picture does not leave the lower edge of what is seen. */
  private raise(by: number): void {
    const canvas = this.canvas!;
    const screen = window.visualViewport!;
    const hidden = canvas.getBoundingClientRect().bottom + this.raised - screen.offsetTop - screen.height;
    this.raised = Math.max(Math.min(this.raised + by, hidden), 0);
    canvas.style.top = `${-this.raised}px`;
  }

  /** The keyboard has gone: the page has the size that it has. */
  private takeRoom(): void {
    const canvas = this.canvas!;
    // Some phones leave the page scrolled.
    if (this.hasKeyboard) window.scrollTo(0, 0);
    this.hasKeyboard = false;
    this.raise(-this.raised);
    this.fit(canvas.parentElement!, canvas);
  }

  private fit(parent: HTMLElement, canvas: HTMLCanvasElement): void {
    const [width, height] = this.measure(parent);
    const pixels = pixelsOf(width, height);
    const size = [stage.turned, width, height, ...pixels].join();
    if (size === this.size) return;
    this.size = size;
    redraw.needed = true;
    this.renderer?.resize(...pixels);
    Object.assign(canvas.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: stage.turned ? `translateX(${height}px) rotate(90deg)` : '',
      transformOrigin: '0 0',
    });
    this.raise(0);
    stage.resize(...pixels, pixels[0] / width);
  }

  /** Width and height as the player holds the device. */
  private measure(parent: HTMLElement): number[] {
    const { clientWidth: width, clientHeight: height } = parent;
    // Its sum stays, also when the phone is turned: that swaps the sides.
    const whole = this.hasKeyboard ? this.room[0] + this.room[1] - width : 0;
    this.room = [Math.max(width, 1), Math.max(height, whole, 1)];
    stage.turned = stage.screenMode === 'horizontal' && this.room[1] > this.room[0] && isPhone();
    return stage.turned ? [...this.room].reverse() : this.room;
  }

  private listen(canvas: HTMLCanvasElement): void {
    const point = (event: MouseEvent): [number, number] => {
      const box = canvas.getBoundingClientRect();
      if (stage.turned)
        return [
          ((event.clientY - box.top) / box.height) * stage.width,
          ((box.right - event.clientX) / box.width) * stage.height,
        ];
      return [
        ((event.clientX - box.left) / box.width) * stage.width,
        ((event.clientY - box.top) / box.height) * stage.height,
      ];
    };
    // The mouse keeps the id 0, so that it can hover; fingers come and go.
    const id = (event: PointerEvent) => (event.pointerType === 'mouse' ? 0 : event.pointerId + 1);
    canvas.addEventListener('pointerdown', (event) => {
      this.audio.unlock();
      stage.endsWriting = !!stage.keyboardFocus;
      if (event.isTrusted) canvas.setPointerCapture(event.pointerId);
      const age = performance.now() - event.timeStamp;
      stage.input.pointerDown(id(event), ...point(event), event.button, this.now() - age);
    });
    canvas.addEventListener('pointermove', (event) => stage.input.pointerMove(id(event), ...point(event)));
    canvas.addEventListener('pointerup', (event) => {
      // A finger counts when it leaves, a mouse when it presses.
      this.audio.unlock();
      const place = point(event);
      // Not before: with the keyboard the picture may move under the finger.
      stage.keyboardFocus?.blur();
      stage.input.pointerUp(id(event), ...place);
    });
    // Pages make a mouse of every finger. It would leave a field that the tap has opened elsewhere, and what it has selected.
    canvas.addEventListener('touchend', (event) => {
      const [{ clientX, clientY }] = event.changedTouches;
      const under = document.elementFromPoint(clientX, clientY);
      if (stage.keyboardFocus && (under === canvas || hasSelection(under))) event.preventDefault();
    });
    canvas.addEventListener('pointercancel', (event) => stage.input.pointerUp(id(event), ...point(event), true));
    canvas.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        stage.input.wheel(...point(event), event.deltaY);
      },
      { passive: false },
    );
    canvas.addEventListener('contextmenu', (event) => event.preventDefault());
    window.addEventListener('keydown', (event) => {
      this.audio.unlock();
      stage.event('keydown', event);
    });
    window.addEventListener('keyup', (event) => stage.event('keyup', event));
    window.addEventListener('focus', () => stage.setFocused(true));
    window.addEventListener('blur', () => stage.setFocused(false));
    document.addEventListener('visibilitychange', () => {
      redraw.needed = true;
      stage.setShown(!document.hidden);
      this.renewFrame();
    });
    stage.onCursor((clickable) => (canvas.style.cursor = clickable ? 'pointer' : ''));
  }

  /** A frame asked for while the page was seen never comes once it is hidden, and the other way round it comes late. */
  private renewFrame(): void {
    const callback = this.frameCallback;
    if (!callback) return;
    cancelAnimationFrame(this.frameRequest);
    clearTimeout(this.frameTimeout);
    this.requestFrame(callback);
  }
}

function hasSelection(element: Element | null): boolean {
  const field = element as HTMLInputElement | null;
  return field?.selectionStart !== field?.selectionEnd;
}

const isPhone = (): boolean => matchMedia('(pointer: coarse)').matches;

function pixelsOf(width: number, height: number): [width: number, height: number] {
  const ratio = Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO);
  return [Math.round(width * ratio), Math.round(height * ratio)];
}
