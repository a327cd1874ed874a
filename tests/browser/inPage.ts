import type { Container } from 'pixi.js';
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

// The tests load this module into the running page, where it meets the game's own objects.

export interface Found {
  /** The middle, in pixels of the page. */
  x: number;
  y: number;
  text: string;
  enabled: boolean;
  /** Why a tap in the middle would do nothing. */
  obstacle: string | null;
}

const isCalled = (object: UiObject, name: string): boolean => object.name === name || object.item?.name === name;

function search(from: UiObject, names: string[]): UiObject | null {
  if (!names.length) return from;
  // Pages of a window may stand in a loader.
  if (from instanceof UiLoader && from.component) return search(from.component, names);
  if (!(from instanceof UiComponent)) return null;
  // What lies on top is meant.
  for (const child of [...from.children].reverse()) {
    if (!child.effectivelyVisible) continue;
    const found = search(child, isCalled(child, names[0]) ? names.slice(1) : names);
    if (found) return found;
  }
  return null;
}

/** "Shop/btn_close": a visible object of the last name somewhere inside one of the first. Objects and package items both have names. */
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

const frames = (): Promise<void> =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => resolve())));

/** `find` for taps: what still flies in would be gone before the finger lifts. */
async function findAllStill(paths: string[]): Promise<(Found | null)[]> {
  const before = paths.map(find);
  await frames();
  return paths.map((path, i) => {
    const was = before[i];
    const found = find(path);
    if (was && found && Math.hypot(found.x - was.x, found.y - was.y) > 2) found.obstacle ??= 'moving';
    return found;
  });
}

export const findStill = async (path: string): Promise<Found | null> => (await findAllStill([path]))[0];

/** The first of these that a tap reaches now. */
export const findFree = async (paths: string[]): Promise<Found | null> =>
  (await findAllStill(paths)).find((found) => found && !found.obstacle) ?? null;

const LOOK_EVERY = 50;

/** On a busy machine a look may take a second. It counts as no more than this, so that a page that still works is not given up. */
const LONGEST_LOOK = 150;

/** Waits here until the object is visible, can be tapped or is gone, as long as it may take in milliseconds; what it is then. */
export async function watch(path: string, until: 'there' | 'free' | 'gone', patience: number): Promise<Found | null> {
  for (let waited = 0, last = performance.now(); ;) {
    const found = until === 'free' ? await findStill(path) : find(path);
    const isSo = until === 'gone' ? !found : found && (until === 'there' || !found.obstacle);
    if (isSo || waited >= patience) return found;
    await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY));
    const now = performance.now();
    waited += Math.min(now - last, LONGEST_LOOK);
    last = now;
  }
}

/** A tap arrives when it meets the scene or panel that the object belongs to. */
function obstacleOf(object: UiObject, x: number, y: number): string | null {
  const path = stage.input.hitPath(x, y);
  if (stage.input.isStray(x, y)) return 'new under the finger';
  const around: UiObject[] = [];
  for (let at: UiObject | null = object; at && at !== root; at = at.parent ?? at.holder) around.unshift(at);
  // Scenes lie in their manager, panels in one of the layers of the user interface.
  const own = around[around[0]?.name === 'SceneManage' ? 1 : 2];
  if (!path.length || !own) return null;
  if (!path.includes(own.node)) return `covered by ${nameAlong(path)}`;
  if (path[0] === (own as UiComponent).children.find(({ name }) => name === 'justOpened')?.node) return 'not seen yet';
  // Windows lock all that lies in them while something runs.
  const isFree = object.enabled && around.slice(around.indexOf(own)).every(({ touchable }) => touchable);
  // What lies around something disabled may listen in its place, as rows of lists do.
  const inside = path.slice(0, path.indexOf(own.node));
  return isFree || inside.some((node) => node.input?.hasListener('click')) ? null : 'disabled';
}

function nameAlong(path: Container[], from: UiComponent = root): string {
  const next = from.children.find((child) => path.includes(child.node));
  const name = next?.name || next?.item?.name || '-';
  return next instanceof UiComponent ? `${name}/${nameAlong(path, next)}` : name;
}

/** The name of the icon behind which something stands: its own, or that of a folder. */
export const iconOf = (name: string): string | null => FunctionIcon._inst?.getActivityBtn(name)?.name ?? null;

/** What is on the screen, as a tree of names: the message of a test that looked for something else. */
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
  /** The group of the main interface, and within it the small component in which it was arranged. */
  group: UiObject;
  piece: UiObject | null;
  left: number;
  top: number;
  right: number;
  bottom: number;
  isText: boolean;
}

const HUD = ['MAIN_INTERFACE', 'MAIN_RESSHOW', 'RMAP_MARCHING_PANEL'] as const;
/** What covers more of the screen only holds others. */
const LARGEST = 0.8;
/** Rounded edges may touch. */
const EDGE = 3;
/** A finger beside a button may mean it, but must find it. */
const SMALLEST = 44;

/** Buttons and texts that are seen, each with the room that it takes. */
function partsOf(object: UiObject, group: UiObject, piece: UiObject | null = null, opacity = 1): Part[] {
  const alpha = opacity * object.alpha;
  if (!object.effectivelyVisible || alpha < 0.1) return [];
  const isLarge = object.width > LARGEST * stage.designWidth;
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

/** Lists and components that let taps through take them with their children. */
function takesTaps(object: UiObject): boolean {
  if (object instanceof UiComponent && !object.opaque) return false;
  if (object.parent instanceof UiList) return object.parent.touchable;
  return object instanceof UiButton || !!object.node.input?.hasListener('click');
}

function isCrowded(one: Part, other: Part): boolean {
  if (one.piece && one.piece === other.piece) return false;
  if (one.group === other.group && (one.isText || other.isText)) return false;
  const width = Math.min(one.right, other.right) - Math.max(one.left, other.left);
  const height = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top);
  return width > EDGE && height > EDGE;
}

/** What lies on something else in the main interface or leaves the screen, and the share of the land that taps reach. */
export async function crowding(): Promise<{ faults: string[]; land: number }> {
  await frames();
  const panels = HUD.flatMap((name) => PanelManage.inst.getPanelById(PanelManageIdx[name], false) ?? []);
  const groups = panels.flatMap((panel) => panel.children).filter((one) => one instanceof UiComponent);
  const parts = groups.flatMap((group) => partsOf(group, group));
  const isOutside = ({ left, top, right, bottom }: Part) =>
    left < -EDGE || top < -EDGE || right > stage.width + EDGE || bottom > stage.height + EDGE;
  const isSmall = ({ left, top, right, bottom, isText }: Part) =>
    !isText && Math.min(right - left, bottom - top) < SMALLEST;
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

/** Pages are not drawn until a picture is asked for. */
export function draw(): Promise<void> {
  stage.drawing = true;
  return frames();
}

/** For a picture of what is there now. Whoever went on would take the processor from the next test: pages share a process. */
export async function drawOnce(): Promise<void> {
  await draw();
  stage.drawing = false;
}

/** How many pictures are drawn in this time, of a still screen or of one on which something moves in every frame. */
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

const FRAMES_AT_ONCE = 20;
const FRAME = 8;
let isHurried = false;

/** Plays many short frames in the time of one until this appears: a battle goes on by one step in each, however long it is. */
export function hurry(until: string): void {
  if (isHurried) return;
  isHurried = true;
  const { frame } = stage;
  stage.frame = () => {
    for (let i = 0; i < FRAMES_AT_ONCE && isHurried; i++) {
      frame(FRAME);
      isHurried = !find(until);
    }
    if (!isHurried) stage.frame = frame;
  };
}

/** Where a cell of the field map is on the page. */
export function cellOnPage(x: number, y: number): { x: number; y: number } {
  const place = MapBasis.inst!.mapToStage(cellCentre(x, y));
  return { x: (place.x * innerWidth) / stage.width, y: (place.y * innerHeight) / stage.height };
}

/** Where the player's march is drawn on the field map, in map pixels, and the server's time then. */
export function drawnMarch(): { x: number; y: number; time: number } | null {
  const map = MapBasis.inst;
  const [march] = ResouMapData.getMyOwnMarchingData();
  const team = march && map?.MarchLayer.MarchingTeamArr.get(march.heroUIdsStr);
  if (!map || !team) return null;
  map.MapTimeUpLoop();
  const { x, y } = team.figures.position;
  return { x, y, time: CharData.time };
}

/** Opens a panel by the name of its id, with these fields in its record. */
export function showPanel(panel: keyof typeof PanelManageIdx, fields: object = {}): boolean {
  const id = PanelManageIdx[panel];
  const record = PanelManage.inst.getPanelUIParam(id);
  return PanelManage.inst.showPanel(id, record && Object.assign(record, fields));
}

/** Gives the game a table row that differs from the sample content. */
export function changeRow(table: string, id: number, fields: object): void {
  const rows = TemplateReader.value![table];
  rows[id] = { ...rows[id], ...fields };
  TemplateReader._objArr.clear();
}

/** Begins the lesson of what the player's level has opened since he had that one. */
export function learnSince(level: number): void {
  GuideMain.instance.isNewGuide(level);
}

/** Moves the world map. */
export function lookAt(city: number): void {
  WorldMap.MapMoveToCity(city);
}
