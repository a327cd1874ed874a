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
import { withoutDrawing } from './frames';
import { pass, wait } from './scenes';

export interface ObjectCounts {
  objects: number;
  nodes: number;
  timers: number;
  listeners: number;
}

const STEP_MS = 100;
/** Seconds of game time until the last layer of the home city's scenery has loaded. */
const LOADING_SECONDS = 11;

const count = (node: Container): number => node.children.reduce((sum, child) => sum + count(child as Container), 1);
const map = () => PanelManage.inst.getPanelById(PanelManageIdx.HOME_MAP)!;

export async function renewCity(): Promise<void> {
  ManorLogic.sendGetManorInfo();
  await wait(1000);
}

export async function waitForPeople(): Promise<{ buildings: number; figures: number }> {
  await pass(LOADING_SECONDS * 1000);
  PanelManage.inst.hideAllNoMainUI();
  const { children } = map().buildings;
  return {
    buildings: children.filter(({ name }) => name.startsWith('NAME_BUILD_')).length,
    figures: children.filter(({ node }) => node instanceof GameAniBase).length,
  };
}

function countObjects(): ObjectCounts {
  return {
    objects: UiObject.living,
    nodes: count(root.node),
    timers: timer.count,
    listeners: GameEventManager._Event.listenerCount,
  };
}

/**
 * Leaves and enters the home city `times` times, and waits each time until its scenery has loaded. Returns the object
 * counts before and after.
 */
export async function visitRepeatedly(times: number): Promise<[ObjectCounts, ObjectCounts]> {
  const visit = async () => {
    withoutDrawing(() => {
      PanelManage.inst.hidePanel(PanelManageIdx.HOME_MAP);
      stage.frame(STEP_MS);
      PanelManage.inst.showPanel(PanelManageIdx.HOME_MAP);
      for (let ms = 0; ms < LOADING_SECONDS * 1000; ms += STEP_MS) stage.frame(STEP_MS);
    });
    await wait(0);
  };
  await visit();
  const before = countObjects();
  for (let i = 0; i < times; i++) await visit();
  return [before, countObjects()];
}
