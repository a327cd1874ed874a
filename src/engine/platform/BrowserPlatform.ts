import { type Container, Rectangle, type Texture, Ticker, type WebGLRenderer } from 'pixi.js';
import type { AudioChannel, AudioOptions, KeptButton, KeyValueStore, Picture, Platform, RawSocket } from '../Platform';
import { overPicture } from '../overPicture';
import { redraw } from '../redraw';
import { stage } from '../Stage';
import { BrowserAudio } from './BrowserAudio';
import { hasChanged, refreshPictures } from './changes';
import { createRenderer } from './createRenderer';
import { download } from './download';
import { PageButton } from './PageButton';
import { PageField, type FieldPage } from './PageField';
import { steadyNow } from './steadyNow';
import type { EditRequest, FieldPlace, KeptField, TextEditor } from '../textFields';
import { KeptPageField } from './KeptPageField';

const MAX_PIXEL_RATIO = 2;
/** Milliseconds between frames while the page is hidden: browsers then offer no frames, but timers must continue. */
const HIDDEN_FRAME_MS = 1000;
/** Milliseconds that a phone's keyboard may need to disappear after the player has stopped typing. */
const KEYBOARD_CLOSING_MS = 1000;

/** Runs the game in a web page, on a canvas that fills its parent. */
export class BrowserPlatform implements Platform, FieldPage {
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
  private mustRepeatFrame = false;
  private readonly audio = new BrowserAudio();
  /** Width and height of the game's area on the page, in page pixels. The keyboard does not reduce them. */
  private pageSize = [1, 1];
  private size = '';
  private hasKeyboard = false;
  private keyboardTimeout = 0;
  /** Page pixels by which the canvas is moved up, so that the keyboard does not hide the text field. */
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

  /** Creates the canvas and passes the device's input to the stage. */
  async start(parent: HTMLElement, background = '#10151c'): Promise<void> {
    const [width, height] = this.measure(parent);
    this.renderer = await createRenderer(background, ...pixelsOf(width, height));
    const canvas = this.renderer.canvas as HTMLCanvasElement;
    Object.assign(canvas.style, { display: 'block', position: 'relative', touchAction: 'none' });
    // Phones may take the graphics memory away from a page in the background. When the page gets it back, all textures
    // must be drawn again.
    canvas.addEventListener('webglcontextrestored', () => {
      // The renderer still assumes the old texture bindings: without a reset, some boxes would stay black.
      this.renderer!.resetState();
      redraw.needed = this.picturesLost = true;
    });
    parent.append(canvas);
    this.fit(parent, canvas);
    new ResizeObserver(() => this.fit(parent, canvas)).observe(parent);
    // The keyboard changes the visible area.
    window.visualViewport!.addEventListener('resize', () => this.keepOnScreen());
    this.listenToPointers(canvas);
    stage.onCursor((clickable) => (canvas.style.cursor = clickable ? 'pointer' : ''));
    this.listenToPage();
  }

  get canvas(): HTMLCanvasElement | null {
    return (this.renderer?.canvas as HTMLCanvasElement) ?? null;
  }

  get pixi(): WebGLRenderer | null {
    return this.renderer;
  }

  /** Draws the game if anything has changed since the last frame. */
  render(root: Container): void {
    if (document.hidden || !this.renderer) return;
    // `hasChanged` needs the render group. Only the first call creates one.
    root.enableRenderGroup();
    const hasNewContent = redraw.needed || hasChanged(root.renderGroup);
    const mustDraw = hasNewContent || this.mustRepeatFrame;
    // Some browsers show a frame only when the next one is drawn, so draw once more after the last change.
    this.mustRepeatFrame = hasNewContent;
    if (mustDraw) this.draw(root, this.renderer);
    // Runs the renderer's clean-up, see `createRenderer`.
    Ticker.system.update();
  }

  private draw(root: Container, renderer: WebGLRenderer): void {
    redraw.needed = false;
    refreshPictures(root.renderGroup, this.picturesLost);
    this.picturesLost = false;
    renderer.render({ container: root });
  }

  upload(texture: Texture): void {
    this.renderer?.texture.initSource(texture.source);
  }

  /** Draws a part of a node into a new texture. */
  snapshot(node: Container, x: number, y: number, width: number, height: number): Texture {
    // `generateTexture` turns the node into a render group.
    const wasGroup = node.isRenderGroup;
    const texture = this.renderer!.textureGenerator.generateTexture({
      target: node,
      frame: new Rectangle(x, y, width, height),
      resolution: stage.scale,
    });
    if (!wasGroup) node.disableRenderGroup();
    return texture;
  }

  /** Opens a WebSocket that sends and receives bytes. */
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

  fetchBytes(
    url: string,
    signal?: AbortSignal,
    fresh?: boolean,
    progress?: (share: number) => void,
  ): Promise<Uint8Array> {
    return download(url, { signal, progress, cache: fresh ? 'reload' : 'default' });
  }

  async fetchJson(url: string, headers?: Record<string, string>): Promise<unknown> {
    return JSON.parse(new TextDecoder().decode(await download(url, { headers })));
  }

  /**
   * An image element keeps the compressed file, so the picture can be uploaded to the graphics card again at any time.
   */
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

  keepButton(label: string, onPress: () => void): KeptButton {
    const button = new PageButton(this.canvas!, label, onPress);
    // A tap on the button is one on the game below it.
    this.listenToPointers(this.canvas!, button.element);
    return button;
  }

  writingBegins(): void {
    clearTimeout(this.keyboardTimeout);
    this.hasKeyboard = isPhone();
  }

  writingEnds(): void {
    this.keyboardTimeout = window.setTimeout(() => this.restorePageSize(), KEYBOARD_CLOSING_MS);
  }

  /** Where a text field lies on the page. If the player types in it (`isWritten`), the keyboard must not hide it. */
  spotOf(place: FieldPlace, isWritten: boolean) {
    if (isWritten) this.reveal(place);
    return this.measureField(place);
  }

  /** If the keyboard hides a text field, moves the canvas so that the field is in the middle of the visible area. */
  private reveal(place: FieldPlace): void {
    const screen = window.visualViewport!;
    const { top, heightOnPage } = this.measureField(place);
    const spaceAbove = top - screen.offsetTop;
    const spaceBelow = screen.height - heightOnPage - spaceAbove;
    const isHidden = spaceAbove < 0 || spaceBelow < 0;
    if (isHidden) this.moveUp((spaceAbove - spaceBelow) / 2);
  }

  private measureField({ x, y, width, height }: FieldPlace) {
    const spot = overPicture(this.canvas!.getBoundingClientRect(), x, y);
    // In a game that is drawn rotated, the field's width runs down the page.
    const fullHeight = (stage.turned ? width : height) * spot.pixel;
    return { ...spot, heightOnPage: Math.min(fullHeight, window.visualViewport!.height) };
  }

  /**
   * Moves the canvas up by `by` page pixels, at most until its lower edge reaches the lower edge of the visible area.
   */
  private moveUp(by: number): void {
    const canvas = this.canvas!;
    const screen = window.visualViewport!;
    const hidden = canvas.getBoundingClientRect().bottom + this.raised - screen.offsetTop - screen.height;
    this.raised = Math.max(Math.min(this.raised + by, hidden), 0);
    canvas.style.top = `${-this.raised}px`;
  }

  /** Moves the canvas back down if `moveUp` has moved it too high for its present size. */
  private keepOnScreen(): void {
    this.moveUp(0);
  }

  /** Called when the keyboard has disappeared: the canvas fills the page again. */
  private restorePageSize(): void {
    const canvas = this.canvas!;
    // Some phones leave the page scrolled after typing.
    if (this.hasKeyboard) window.scrollTo(0, 0);
    this.hasKeyboard = false;
    this.moveUp(-this.raised);
    this.fit(canvas.parentElement!, canvas);
  }

  /** Fits canvas and stage to the game's area on the page, if its size has changed. */
  private fit(parent: HTMLElement, canvas: HTMLCanvasElement): void {
    const [width, height] = this.measure(parent);
    const pixels = pixelsOf(width, height);
    const size = [stage.turned, width, height, ...pixels].join();
    if (size === this.size) return;
    this.size = size;
    redraw.needed = true;
    this.renderer?.resize(...pixels);
    const quarterTurn = `translateX(${height}px) rotate(90deg)`;
    Object.assign(canvas.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: stage.turned ? quarterTurn : '',
      transformOrigin: '0 0',
    });
    this.keepOnScreen();
    stage.resize(...pixels, pixels[0] / width);
  }

  /** Returns width and height of the game, swapped if it is drawn rotated. */
  private measure(parent: HTMLElement): number[] {
    const { clientWidth: width, clientHeight: height } = parent;
    // The keyboard reduces the height that the page reports. Width plus height stay the same, even if the phone is
    // rotated, so the full height follows from the width.
    const whole = this.hasKeyboard ? this.pageSize[0] + this.pageSize[1] - width : 0;
    this.pageSize = [Math.max(width, 1), Math.max(height, whole, 1)];
    stage.turned = stage.screenMode === 'horizontal' && this.pageSize[1] > this.pageSize[0] && isPhone();
    return stage.turned ? [...this.pageSize].reverse() : this.pageSize;
  }

  /**
   * Passes presses, movements and releases of fingers and the mouse to the stage: those on the canvas, or on an element
   * that lies over it.
   */
  private listenToPointers(canvas: HTMLCanvasElement, element: HTMLElement = canvas): void {
    const point = (event: MouseEvent) => stagePoint(canvas, event);
    element.addEventListener('pointerdown', (event) => this.onPress(canvas, event));
    element.addEventListener('pointermove', (event) => stage.input.pointerMove(idOf(event), ...point(event)));
    element.addEventListener('pointerup', (event) => this.onRelease(canvas, event));
    element.addEventListener('touchend', (event) => keepFocus(canvas, event));
    const isLost = true;
    element.addEventListener('pointercancel', (event) => stage.input.pointerUp(idOf(event), ...point(event), isLost));
    element.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        stage.input.wheel(...point(event), event.deltaY);
      },
      { passive: false },
    );
    element.addEventListener('contextmenu', (event) => event.preventDefault());
  }

  private onPress(canvas: HTMLCanvasElement, event: PointerEvent): void {
    this.audio.unlock();
    // The press closes the keyboard, so a press beside a window must not close the window too.
    stage.endsWriting = !!stage.keyboardFocus;
    // A drag continues outside of the canvas. Browsers refuse this for events that code has created.
    if (event.isTrusted) canvas.setPointerCapture(event.pointerId);
    const age = performance.now() - event.timeStamp;
    stage.input.pointerDown(idOf(event), ...stagePoint(canvas, event), event.button, this.now() - age);
  }

  private onRelease(canvas: HTMLCanvasElement, event: PointerEvent): void {
    // Browsers allow sound only after certain events: for a finger after its release, for a mouse already after the
    // press.
    this.audio.unlock();
    const place = stagePoint(canvas, event);
    // Calculate the position before `blur`: closing the keyboard may move the canvas under the finger.
    stage.keyboardFocus?.blur();
    stage.input.pointerUp(idOf(event), ...place);
  }

  /** Reports pressed keys to the stage, and whether the player sees the page. */
  private listenToPage(): void {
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
  }

  /**
   * Requests the pending frame again after the page was hidden or shown. Hidden pages get no animation frames, and the
   * timer that replaces them would be late for a visible page.
   */
  private renewFrame(): void {
    const callback = this.frameCallback;
    if (!callback) return;
    cancelAnimationFrame(this.frameRequest);
    clearTimeout(this.frameTimeout);
    this.requestFrame(callback);
  }
}

/** The mouse always has id 0, because it can hover. Each finger has its own id. */
const idOf = (event: PointerEvent): number => (event.pointerType === 'mouse' ? 0 : event.pointerId + 1);

/**
 * Called after a touch, when browsers also send mouse events. These would take the focus or the selection from a text
 * field that the tap has opened, so they are prevented.
 */
function keepFocus(canvas: HTMLCanvasElement, event: TouchEvent): void {
  const [{ clientX, clientY }] = event.changedTouches;
  const under = document.elementFromPoint(clientX, clientY);
  const mayLoseFocus = stage.keyboardFocus && (under === canvas || hasSelection(under));
  if (mayLoseFocus) event.preventDefault();
}

/** The stage position of a mouse or touch event. */
function stagePoint(canvas: HTMLCanvasElement, event: MouseEvent): [x: number, y: number] {
  const box = canvas.getBoundingClientRect();
  // The top of the game is at the right edge of the page.
  if (stage.turned)
    return [
      ((event.clientY - box.top) / box.height) * stage.width,
      ((box.right - event.clientX) / box.width) * stage.height,
    ];
  return [
    ((event.clientX - box.left) / box.width) * stage.width,
    ((event.clientY - box.top) / box.height) * stage.height,
  ];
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
