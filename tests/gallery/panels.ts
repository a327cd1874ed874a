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

/** A panel that shows many different things has a sample for each: "WELFARE.signIn". */
export type PanelName = keyof typeof PanelManageIdx | `${keyof typeof PanelManageIdx}.${string}`;

/** By panel: fills the stores that it shows, and gives the fields of its record. */
export type PanelSamples = Partial<Record<PanelName, () => Record<string, unknown> | void>>;

const samples = Object.assign(
  {},
  ...Object.values(import.meta.glob<{ panels: PanelSamples }>('./panels/*.ts', { eager: true })).map(
    (file) => file.panels,
  ),
) as PanelSamples;

let started: Promise<void> | null = null;

/** The game without its server: somebody has logged in, every function is open, and nothing that is sent gets an answer. */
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
      ResourcesManager.inst.AddPackage(['Common', ...ResourcesManager.GameInitUI], Callback.of(null, resolve));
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

/** More than any panel keeps of its parts for later. */
const WARM_UP = 10;

/** Objects, listeners and timers: a panel gives back what it takes of them. */
const taken = () => UiObject.living + GameEventManager._Event.listenerCount + timer.count;

/** What is taken, once it has come to rest. */
async function settle(): Promise<number> {
  for (let last = -1, rest = 0, left = 100; left && rest < 5; left--) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    rest = taken() === last ? rest + 1 : 0;
    last = taken();
  }
  return taken();
}

/** The next part of a way, which comes down with the next step. */
const COMES_LATER = 'com_row4';

/** What no finger reaches: its middle lies off the screen, and nothing scrolls it in. */
function offScreen(object: UiObject = root): string[] {
  if (!object.shown || !object.touchable || object.name === COMES_LATER) return [];
  const { x, y } = placeOf(object).middle;
  const isOff = x < 0 || y < 0 || x > stage.width || y > stage.height;
  // Lists listen for their rows.
  if (isOff && !(object instanceof UiList) && object.node.input?.hasListener('click')) return [object.name];
  if (object instanceof UiLoader) return [object.component ?? []].flat().flatMap(offScreen);
  if (!(object instanceof UiComponent) || object.scrollPane) return [];
  return object.children.flatMap((child) => offScreen(child).map((path) => `${object.name}/${path}`));
}

/** Some things come later, or fly in. */
async function offScreenAtRest(): Promise<string[]> {
  for (let left = 20; ; left--) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    const missing = offScreen();
    if (!left || !missing.length) return missing;
  }
}

async function openAndClose(name: PanelName, isFirst = false): Promise<void> {
  if (!(await showPanel(name))) throw new Error('does not open');
  const missing = isFirst ? await offScreenAtRest() : [];
  MessageBox.clearAllMessageBox();
  // With whatever opened beside it: a notice would keep the next ones waiting.
  PanelManage.inst.hideAll();
  if (missing.length) throw new Error(`${missing.join(', ')} off the screen`);
}

/** Opens and closes the panels that have samples, and gives a line for each that fails, cannot be reached or leaves something behind. */
export async function checkPanels(): Promise<string[]> {
  await startGame();
  // Notices wait for each other, and some panels leave slowly.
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
  const before = await settle();
  const suspects: PanelName[] = [];
  for (const name of working) {
    const count = taken();
    await openAndClose(name);
    if (taken() > count) suspects.push(name);
  }
  if ((await settle()) <= before) return problems;
  for (const name of suspects.length ? suspects : working) {
    for (let i = 0; i < WARM_UP; i++) await openAndClose(name);
    const count = await settle();
    for (let i = 0; i < 3; i++) await openAndClose(name);
    const left = (await settle()) - count;
    if (left > 0) problems.push(`${name} leaves ${left} objects, listeners or timers behind`);
  }
  return problems;
}
