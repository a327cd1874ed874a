import type { Container } from 'pixi.js';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { stage } from '../../../src/engine/Stage';
import { timer } from '../../../src/engine/Timers';
import { UiObject } from '../../../src/engine/ui/UiObject';
import { root } from '../../../src/engine/ui/UiRoot';
import { ManorLogic } from '../../../src/home/ManorLogic';
import { GameAniBase } from '../../../src/ui/framework/GameAniBase';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { unseen } from './frames';
import { pass, wait } from './scenes';

export interface Left {
  objects: number;
  nodes: number;
  timers: number;
  listeners: number;
}

const STEP = 100;
/** Until the last layer of the scenery stands. */
const SECONDS = 11;

const count = (node: Container): number => node.children.reduce((sum, child) => sum + count(child as Container), 1);
const map = () => PanelManage.inst.getPanelById(PanelManageIdx.HOME_MAP)!;

export async function renewCity(): Promise<void> {
  ManorLogic.sendGetManorInfo();
  await wait(1000);
}

export async function waitForPeople(): Promise<{ buildings: number; figures: number }> {
  await pass(SECONDS * 1000);
  PanelManage.inst.hideAllNoMainUI();
  const { children } = map().buildings;
  return {
    buildings: children.filter(({ name }) => name.startsWith('NAME_BUILD_')).length,
    figures: children.filter(({ node }) => node instanceof GameAniBase).length,
  };
}

function left(): Left {
  return {
    objects: UiObject.living,
    nodes: count(root.node),
    timers: timer.count,
    listeners: GameEventManager._Event.listenerCount,
  };
}

/** The city is left and entered again, each time until everything moves. */
export async function comeAndGo(times: number): Promise<[Left, Left]> {
  const visit = async () => {
    unseen(() => {
      PanelManage.inst.hidePanel(PanelManageIdx.HOME_MAP);
      stage.frame(STEP);
      PanelManage.inst.showPanel(PanelManageIdx.HOME_MAP);
      for (let ms = 0; ms < SECONDS * 1000; ms += STEP) stage.frame(STEP);
    });
    await wait(0);
  };
  await visit();
  const before = left();
  for (let i = 0; i < times; i++) await visit();
  return [before, left()];
}
