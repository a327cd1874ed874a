/// <reference types="vite/client" />
import { joinGame } from '../../src/app/game';
import '../../src/devtools/register';
import { MyGame } from '../../src/app/MyGame';
import { GameConfig } from '../../src/core/GameConfig';
import { GameEventManager } from '../../src/core/GameEventManager';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { TemplateReader } from '../../src/core/TemplateReader';
import { Callback } from '../../src/engine/Callback';
import { stage } from '../../src/engine/Stage';
import { placeOf } from '../../src/engine/testing/placeOf';
import { timer } from '../../src/engine/Timers';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiList } from '../../src/engine/ui/UiList';
import { UiLoader } from '../../src/engine/ui/UiLoader';
import { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { CharData } from '../../src/player/CharData';
import { decode } from '../../src/proto/Proto';
import { PanelManage } from '../../src/ui/framework/PanelManage';
import { ResourcesManager } from '../../src/ui/framework/ResourcesManager';
import { MessageBox } from '../../src/ui/widgets/MessageBox';

/** A panel, or one of several samples of a panel, such as "WELFARE.signIn". */
export type PanelName = keyof typeof PanelManageIdx | `${keyof typeof PanelManageIdx}.${string}`;

/**
 * Functions by panel. Each function fills the data that its panel shows and returns fields for the panel's parameters.
 */
export type PanelSamples = Partial<Record<PanelName, () => Record<string, unknown> | void>>;

const samples = Object.assign(
  {},
  ...Object.values(import.meta.glob<{ panels: PanelSamples }>('./panels/*.ts', { eager: true })).map(
    (file) => file.panels,
  ),
) as PanelSamples;

let started: Promise<void> | null = null;

/**
 * Starts the game without a server: a player is logged in, every game feature is unlocked, and requests get no reply.
 */
export function startGame(): Promise<void> {
  return (started ??= new Promise((resolve) => {
    TemplateReader.initTemplate_zip(null, () => {
      void MyGame.instance;
      GameConfig.isUseSdk = 0;
      joinGame();
      ManageBasis.GameSocket.sendMsg = () => false;
      for (const row of PanelManage.inst.PanelMap.values())
        Object.assign(row, { functionID: undefined, isLegion: false });
      CharData.initData(
        Object.assign(decode('ProtoPlayer.PlayerLoginResp', new Uint8Array()), {
          playerUid: 10001n,
          name: 'Leandros',
          level: 60,
          icon: 1001,
          posLv: 101,
          guideStep: 1,
        }),
      );
      // The running game has loaded the package `Head` before most panels open, so not all of them name it.
      ResourcesManager.inst.AddPackage(['Common', 'Head', ...ResourcesManager.GameInitUI], Callback.of(null, resolve));
    });
  }));
}

const idOf = (name: PanelName) => PanelManageIdx[name.split('.')[0] as keyof typeof PanelManageIdx];

export const panelNames = (): PanelName[] =>
  [...PanelManage.inst.PanelMap.keys()]
    .map((id) => PanelManageIdx[id] as PanelName)
    .concat((Object.keys(samples) as PanelName[]).filter((name) => name.includes('.')))
    .sort();
export const hasSample = (name: PanelName): boolean => name in samples;

export function showPanel(name: PanelName): Promise<boolean> {
  const id = idOf(name);
  const fields = samples[name]?.();
  const record = Object.assign(PanelManage.inst.getPanelUIParam(id) ?? {}, fields);
  return new Promise((resolve) => {
    PanelManage.inst.showPanel(
      id,
      record as never,
      Callback.of(null, (_panel: unknown, shown: boolean) => resolve(shown)),
    );
    setTimeout(() => resolve(false), 30_000);
  });
}

/**
 * How often a panel is opened before its leaks are counted. A panel may keep some parts for later, but no more after
 * this number of times.
 */
const WARM_UP_ROUNDS = 10;

/** Counts objects, listeners and timers. A closed panel must have released its own. */
const countObjects = () => UiObject.living + GameEventManager._Event.listenerCount + timer.count;

/** Waits until the number of objects no longer changes, and returns it. */
async function settledCount(): Promise<number> {
  for (let last = -1, rest = 0, left = 100; left && rest < 5; left--) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    rest = countObjects() === last ? rest + 1 : 0;
    last = countObjects();
  }
  return countObjects();
}

/** The next row of a treasure hunt, which is above the screen until the player's heroes move up. */
const ABOVE_SCREEN = 'com_row4';

/** Objects that a player cannot tap, because their centre is outside of the screen and no list scrolls to them. */
function unreachable(object: UiObject = root): string[] {
  if (!object.shown || !object.touchable || object.name === ABOVE_SCREEN) return [];
  const { x, y } = placeOf(object).middle;
  const isOff = x < 0 || y < 0 || x > stage.width || y > stage.height;
  // Lists are not reported, because they have a click listener only for their rows.
  if (isOff && !(object instanceof UiList) && object.node.input?.hasListener('click')) return [object.name];
  if (object instanceof UiLoader) return [object.component ?? []].flat().flatMap(unreachable);
  if (!(object instanceof UiComponent) || object.scrollPane) return [];
  return object.children.flatMap((child) => unreachable(child).map((path) => `${object.name}/${path}`));
}

/** Repeats the check `unreachable`, because some objects appear late or move into the screen. */
async function unreachableAtRest(): Promise<string[]> {
  for (let left = 20; ; left--) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    const missing = unreachable();
    if (!left || !missing.length) return missing;
  }
}

async function openAndClose(name: PanelName, isFirst = false): Promise<void> {
  if (!(await showPanel(name))) throw new Error('does not open');
  const missing = isFirst ? await unreachableAtRest() : [];
  MessageBox.clearAllMessageBox();
  // Also closes other windows that have opened, such as notices. The next panels would not open before a notice is
  // closed.
  PanelManage.inst.hideAll();
  if (missing.length) throw new Error(`${missing.join(', ')} off the screen`);
}

/**
 * Opens and closes all panels with samples. Returns one line for each that fails, has unreachable objects or leaves
 * objects behind.
 */
export async function checkPanels(): Promise<string[]> {
  await startGame();
  // Let game time run 20 times as fast, because notices wait for each other and some panels close slowly.
  timer.scale = 20;
  setInterval(() => stage.frame(1000 / 60));
  const problems: string[] = [];
  const working: PanelName[] = [];
  for (const name of panelNames().filter(hasSample)) {
    await openAndClose(name, true).then(
      () => working.push(name),
      (error: Error) => problems.push(`${name}: ${error.message}`),
    );
  }
  const before = await settledCount();
  const suspects: PanelName[] = [];
  for (const name of working) {
    const count = countObjects();
    await openAndClose(name);
    if (countObjects() > count) suspects.push(name);
  }
  if ((await settledCount()) <= before) return problems;
  for (const name of suspects.length ? suspects : working) {
    for (let i = 0; i < WARM_UP_ROUNDS; i++) await openAndClose(name);
    const count = await settledCount();
    for (let i = 0; i < 3; i++) await openAndClose(name);
    const left = (await settledCount()) - count;
    if (left > 0) problems.push(`${name} leaves ${left} objects, listeners or timers behind`);
  }
  return problems;
}
