import type { Container } from 'pixi.js';
import { BattleType } from '../../src/core/BattleType';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { TemplateReader } from '../../src/core/TemplateReader';
import { overPicture } from '../../src/engine/overPicture';
import { platform } from '../../src/engine/Platform';
import type { BrowserPlatform } from '../../src/engine/platform/BrowserPlatform';
import { stage } from '../../src/engine/Stage';
import { placeOf } from '../../src/engine/testing/placeOf';
import { timer } from '../../src/engine/Timers';
import { UiButton } from '../../src/engine/ui/UiButton';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiList } from '../../src/engine/ui/UiList';
import { UiLoader } from '../../src/engine/ui/UiLoader';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { UiText } from '../../src/engine/ui/UiText';
import { root } from '../../src/engine/ui/UiRoot';
import { cellCentre } from '../../src/fieldmap/grid';
import { MapBasis } from '../../src/fieldmap/MapBasis';
import { ResouMapData } from '../../src/fieldmap/ResouMapData';
import { FunctionIcon } from '../../src/mainui/FunctionIcon';
import { CharData } from '../../src/player/CharData';
import { GuideMain } from '../../src/tasks/tutorial/GuideMain';
import { PanelManage } from '../../src/ui/framework/PanelManage';
import { WorldMap } from '../../src/worldmap/WorldMap';

// This module has the functions that tests call inside the running page, where they work with the game's own objects.

export interface Found {
  /** Centre of the object, in pixels of the page. */
  x: number;
  y: number;
  text: string;
  enabled: boolean;
  /** Why a tap on the centre would have no effect; null if it works. */
  obstacle: string | null;
}

const isCalled = (object: UiObject, name: string): boolean => object.name === name || object.item?.name === name;

function search(from: UiObject, names: string[]): UiObject | null {
  if (!names.length) return from;
  // Some windows load the contents of a tab as a component into a loader.
  if (from instanceof UiLoader && from.component) return search(from.component, names);
  if (!(from instanceof UiComponent)) return null;
  // Search the topmost child first, because a tap would hit it.
  for (const child of [...from.children].reverse()) {
    if (!child.effectivelyVisible) continue;
    const found = search(child, isCalled(child, names[0]) ? names.slice(1) : names);
    if (found) return found;
  }
  return null;
}

/**
 * Finds a visible object. "Shop/btn_close" is a `btn_close` at any depth inside a `Shop`; each part is the name of an
 * object or of its package item.
 */
export function find(path: string): Found | null {
  const object = search(root, path.split('/'));
  if (!object) return null;
  const { middle } = placeOf(object);
  const { left, top } = overPicture(document.querySelector('canvas')!.getBoundingClientRect(), middle.x, middle.y);
  return {
    x: left,
    y: top,
    text: object.text,
    enabled: object.enabled,
    obstacle: obstacleOf(object, middle.x, middle.y),
  };
}

const waitTwoFrames = (): Promise<void> =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => resolve())));

/**
 * Like `find`, for several paths. An object that still moves gets the obstacle "moving", because a tap would miss it.
 */
async function findAllStill(paths: string[]): Promise<(Found | null)[]> {
  const before = paths.map(find);
  await waitTwoFrames();
  return paths.map((path, i) => {
    const was = before[i];
    const found = find(path);
    if (was && found && Math.hypot(found.x - was.x, found.y - was.y) > 2) found.obstacle ??= 'moving';
    return found;
  });
}

export const findStill = async (path: string): Promise<Found | null> => (await findAllStill([path]))[0];

/** The first object in `paths` that can be tapped now. */
export const findFree = async (paths: string[]): Promise<Found | null> =>
  (await findAllStill(paths)).find((found) => found && !found.obstacle) ?? null;

const MS_BETWEEN_CHECKS = 50;

/**
 * `watch` counts each check as at most this number of milliseconds. On a busy machine a check may take a second, but a
 * page that still works must not time out.
 */
const LONGEST_CHECK_MS = 150;

/**
 * Waits up to `patience` milliseconds until the object is visible, can be tapped or is gone. Returns the object as it
 * is then.
 */
export async function watch(path: string, until: 'there' | 'free' | 'gone', patience: number): Promise<Found | null> {
  for (let waited = 0, last = performance.now(); ;) {
    const found = until === 'free' ? await findStill(path) : find(path);
    const isReached = until === 'gone' ? !found : found && (until === 'there' || !found.obstacle);
    if (isReached || waited >= patience) return found;
    await new Promise((resolve) => setTimeout(resolve, MS_BETWEEN_CHECKS));
    const now = performance.now();
    waited += Math.min(now - last, LONGEST_CHECK_MS);
    last = now;
  }
}

/** Why a tap at this point does not reach the object. The tap must hit the scene or panel that contains the object. */
function obstacleOf(object: UiObject, x: number, y: number): string | null {
  const path = stage.input.hitPath(x, y);
  if (stage.input.ignoresPress(x, y)) return 'it has just appeared where the last tap was, so the game ignores taps';
  const ancestors: UiObject[] = [];
  for (let at: UiObject | null = object; at && at !== root; at = at.parent ?? at.holder) ancestors.unshift(at);
  // `owner` is the scene or panel that contains the object. In `ancestors` it follows the scene manager, or two layers
  // of the user interface.
  const owner = ancestors[ancestors[0]?.name === 'SceneManage' ? 1 : 2];
  if (!path.length || !owner) return null;
  if (!path.includes(owner.node)) return `covered by ${nameAlong(path)}`;
  if (path[0] === (owner as UiComponent).children.find(({ name }) => name === 'justOpened')?.node)
    return 'its window has just opened, so the game ignores taps';
  // Windows disable all their children while an animation or request runs.
  const isFree = object.enabled && ancestors.slice(ancestors.indexOf(owner)).every(({ touchable }) => touchable);
  // A parent may handle taps on a disabled child, as list rows do.
  const inside = path.slice(0, path.indexOf(owner.node));
  return isFree || inside.some((node) => node.input?.hasListener('click')) ? null : 'disabled';
}

function nameAlong(path: Container[], from: UiComponent = root): string {
  const next = from.children.find((child) => path.includes(child.node));
  const name = next?.name || next?.item?.name || '-';
  return next instanceof UiComponent ? `${name}/${nameAlong(path, next)}` : name;
}

/** The name of the icon to tap for this activity: its own, or that of its folder. */
export const iconOf = (name: string): string | null => FunctionIcon._inst?.getActivityBtn(name)?.name ?? null;

/** All visible objects as a tree of names, for the error message of a test that has not found its object. */
export function outline(depth = 4, from: UiObject = root, indent = ''): string {
  if (!(from instanceof UiComponent) || !depth) return '';
  return from.children
    .filter((child) => child.effectivelyVisible)
    .map(
      (child) =>
        `${indent}${child.name || '-'}${child.item ? ` (${child.item.name})` : ''}\n${outline(depth - 1, child, `${indent}  `)}`,
    )
    .join('');
}

interface Part {
  name: string;
  /** The top-level group of the main interface that contains this button or text. */
  group: UiObject;
  piece: UiObject | null;
  left: number;
  top: number;
  right: number;
  bottom: number;
  isText: boolean;
}

const MAIN_PANELS = ['MAIN_INTERFACE', 'MAIN_RESSHOW', 'RMAP_MARCHING_PANEL'] as const;
/** A component that is wider than this share of the screen counts as a container of buttons, not as a button. */
const LARGEST_WIDTH_SHARE = 0.8;
/** Pixels by which two objects may overlap, since their edges are rounded. */
const ALLOWED_OVERLAP = 3;
/** Smallest width and height of a button that a finger hits. */
const SMALLEST_BUTTON = 44;

/** The visible buttons and texts inside `object`, each with its rectangle. */
function partsOf(object: UiObject, group: UiObject, piece: UiObject | null = null, opacity = 1): Part[] {
  const alpha = opacity * object.alpha;
  if (!object.effectivelyVisible || alpha < 0.1) return [];
  const isLarge = object.width > LARGEST_WIDTH_SHARE * stage.designWidth;
  const isText = object instanceof UiText && !!object.text;
  const isPressed = takesTaps(object);
  if (isText || (isPressed && !isLarge)) {
    const { left, top, right, bottom } = placeOf(object);
    const name = `${group.name}/${object.name || object.text}`;
    return right > left && bottom > top ? [{ name, group, piece, left, top, right, bottom, isText }] : [];
  }
  if (!(object instanceof UiComponent)) return [];
  const inside = isLarge || object instanceof UiList ? piece : (piece ?? object);
  return object.children.flatMap((child) => partsOf(child, group, inside, alpha));
}

/** Whether taps on the object have an effect. Components that are not opaque and lists leave taps to their children. */
function takesTaps(object: UiObject): boolean {
  if (object instanceof UiComponent && !object.opaque) return false;
  if (object.parent instanceof UiList) return object.parent.touchable;
  return object instanceof UiButton || !!object.node.input?.hasListener('click');
}

function isCrowded(part: Part, other: Part): boolean {
  if (part.piece && part.piece === other.piece) return false;
  if (part.group === other.group && (part.isText || other.isText)) return false;
  const width = Math.min(part.right, other.right) - Math.max(part.left, other.left);
  const height = Math.min(part.bottom, other.bottom) - Math.max(part.top, other.top);
  return width > ALLOWED_OVERLAP && height > ALLOWED_OVERLAP;
}

/**
 * Checks the main interface. `faults` names buttons and texts that overlap, are too small or leave the screen; `land`
 * is the share of the screen where taps reach the scene behind the interface.
 */
export async function crowding(): Promise<{ faults: string[]; land: number }> {
  await waitTwoFrames();
  const panels = MAIN_PANELS.flatMap((name) => PanelManage.inst.getPanelById(PanelManageIdx[name], false) ?? []);
  const groups = panels.flatMap((panel) => panel.children).filter((one) => one instanceof UiComponent);
  const parts = groups.flatMap((group) => partsOf(group, group));
  const isOutside = ({ left, top, right, bottom }: Part) =>
    left < -ALLOWED_OVERLAP ||
    top < -ALLOWED_OVERLAP ||
    right > stage.width + ALLOWED_OVERLAP ||
    bottom > stage.height + ALLOWED_OVERLAP;
  const isSmall = ({ left, top, right, bottom, isText }: Part) =>
    !isText && Math.min(right - left, bottom - top) < SMALLEST_BUTTON;
  const faults = parts.flatMap((one, i) => [
    ...(isOutside(one) ? [`${one.name} leaves the screen`] : []),
    ...(isSmall(one) ? [`${one.name} is small`] : []),
    ...parts
      .slice(i + 1)
      .filter((other) => isCrowded(one, other))
      .map((other) => `${one.name} lies on ${other.name}`),
  ]);
  const steps = Array.from({ length: 20 }, (_, i) => (i + 0.5) / 20);
  const points = steps.flatMap((x) => steps.map((y) => stage.input.hitPath(x * stage.width, y * stage.height)));
  const free = points.filter((path) => !panels.some(({ node }) => path.includes(node)));
  return { faults, land: free.length / points.length };
}

/** Starts drawing. Pages draw nothing until a test needs a picture. */
export function draw(): Promise<void> {
  stage.drawing = true;
  return waitTwoFrames();
}

/** Draws the current screen once. Continuous drawing would slow down the next test, because pages share a process. */
export async function drawOnce(): Promise<void> {
  await draw();
  stage.drawing = false;
}

/**
 * How many pictures the game draws in `ms` milliseconds, either of a still screen or with an object that moves in every
 * frame.
 */
export async function drawings(ms: number, moving: boolean): Promise<number> {
  await draw();
  const renderer = (platform as BrowserPlatform).pixi!;
  const { render } = renderer;
  let count = 0;
  renderer.render = ((...args: Parameters<typeof render>) => {
    count++;
    render.apply(renderer, args);
  }) as typeof render;
  const move = () => void (root.x = 1 - root.x);
  if (moving) timer.frameLoop(1, root, move);
  await new Promise((resolve) => setTimeout(resolve, ms));
  timer.clear(root, move);
  renderer.render = render;
  return count;
}

const FRAMES_PER_FRAME = 20;
const SHORT_FRAME_MS = 8;
let isHurried = false;

/**
 * Speeds up a battle: plays many short frames in each frame until the object `until` appears. A battle advances one
 * step per frame.
 */
export function hurry(until: string): void {
  if (isHurried) return;
  isHurried = true;
  const { frame } = stage;
  stage.frame = () => {
    for (let i = 0; i < FRAMES_PER_FRAME && isHurried; i++) {
      frame(SHORT_FRAME_MS);
      isHurried = !find(until);
    }
    if (!isHurried) stage.frame = frame;
  };
}

/** Position of a field map cell on the page. */
export function cellOnPage(x: number, y: number): { x: number; y: number } {
  const place = MapBasis.inst!.mapToStage(cellCentre(x, y));
  return { x: (place.x * innerWidth) / stage.width, y: (place.y * innerHeight) / stage.height };
}

/** Position of the player's march as drawn on the field map, in map pixels, with the server time of the drawing. */
export function drawnMarch(): { x: number; y: number; time: number } | null {
  const map = MapBasis.inst;
  const [march] = ResouMapData.getMyOwnMarchingData();
  const team = march && map?.MarchLayer.MarchingTeamArr.get(march.heroUIdsStr);
  if (!map || !team) return null;
  map.MapTimeUpLoop();
  const { x, y } = team.figures.position;
  return { x, y, time: CharData.time };
}

/** Opens a panel by the name of its id and sets `fields` in its parameters. */
export function showPanel(panel: keyof typeof PanelManageIdx, fields: object = {}): boolean {
  const id = PanelManageIdx[panel];
  const record = PanelManage.inst.getPanelUIParam(id);
  return PanelManage.inst.showPanel(id, record && Object.assign(record, fields));
}

/** Changes fields of a table row in the running game. */
export function changeRow(table: string, id: number, fields: object): void {
  const rows = TemplateReader.value![table];
  rows[id] = { ...rows[id], ...fields };
  TemplateReader._objArr.clear();
}

/**
 * Lets the player leave campaign battles from the start. After the usual 15 seconds the first battle is nearly over, and
 * a busy machine could tap the exit button too late.
 */
export function showExitAtOnce(): void {
  changeRow('Formation', BattleType.COMBAT_TYPE_ZX, { escape: 0 });
}

/** Starts the lesson about the feature that the player has unlocked since `level`. */
export function learnSince(level: number): void {
  GuideMain.instance.isNewGuide(level);
}

/** Moves the world map to a city. */
export function lookAt(city: number): void {
  WorldMap.MapMoveToCity(city);
}
