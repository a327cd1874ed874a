import type { Container, WebGLRenderer } from 'pixi.js';
import { CampaginLogic } from '../../../src/battle/CampaginLogic';
import { BattleConfig } from '../../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../../src/battle/sim/types';
import { BattleScene } from '../../../src/battle/view/BattleScene';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { SceneType } from '../../../src/core/SceneType';
import { platform } from '../../../src/engine/Platform';
import { stage } from '../../../src/engine/Stage';
import { timer } from '../../../src/engine/Timers';
import { Tween } from '../../../src/engine/Tween';
import { UiObject } from '../../../src/engine/ui/UiObject';
import { PanelManage } from '../../../src/ui/framework/PanelManage';
import { QF_SceneManage } from '../../../src/ui/framework/QF_SceneManage';
import { type Frames, watch } from './frames';
import { enter, withoutMeasuring, wait } from './scenes';

const BATTLE_SOURCE = 3;

async function until(done: () => boolean): Promise<void> {
  while (!done()) await wait(50);
}

/** Starts a battle at double speed and waits until the armies move. */
async function startBattle(setup: BattleSetup): Promise<void> {
  CampaginLogic.beginBattle(setup, BATTLE_SOURCE);
  await withoutMeasuring(async () => {
    await until(() => QF_SceneManage.inst.CurrSceneID === SceneType.BATTLE && !QF_SceneManage.inst.IsChangeScene);
    BattleConfig.PLAY_SPEED_PLAYER = BattleConfig.PLAY_SPEED_NOW = BattleConfig.PLAY_SPEED[1];
    await until(() => BattleScene.inst.battleData.loopcount > 0);
  });
}

/** Skips the battle to its result and returns to the map. */
async function endBattle(): Promise<void> {
  const { inst } = PanelManage;
  if (BattleScene.inst.battleData.state !== -1) BattleScene.inst.battleQuickEnd();
  await withoutMeasuring(() =>
    until(() => inst.IsPanelShow(PanelManageIdx.BATTLE_WIN) || inst.IsPanelShow(PanelManageIdx.BATTLE_LOSE)),
  );
  BattleScene.inst.closeBattle();
  await enter(SceneType.WMAP, 1000);
}

export async function measureBattle(setup: BattleSetup, ms: number): Promise<Frames> {
  await startBattle(setup);
  // Draw every picture once before measuring: the first drawing also sends the picture to the graphics card.
  await wait(1000);
  const frames = await watch(ms);
  await endBattle();
  return frames;
}

export interface Counts {
  listeners: number;
  timers: number;
  tweens: number;
  animations: number;
  'display objects': number;
  'interface objects': number;
  textures: number;
  'texture bytes': number;
}

/** Counts the objects that the game holds now. */
function countObjects(): Counts {
  let listeners = GameEventManager._Event.listenerCount + stage.listenerCount;
  let shown = 0;
  const walk = (node: Container) => {
    shown++;
    listeners += (node as typeof stage.root).input?.listenerCount ?? 0;
    for (const child of node.children) walk(child);
  };
  walk(stage.root);
  // Released textures leave empty entries in the list for a while, which must not be counted.
  const textures = (platform as unknown as { pixi: WebGLRenderer }).pixi.texture.managedTextures.filter(Boolean);
  return {
    listeners,
    timers: timer.count,
    tweens: Tween.count,
    animations: stage.tickingCount,
    'display objects': shown,
    'interface objects': UiObject.living,
    textures: textures.length,
    'texture bytes': textures.reduce((sum, source) => sum + source.pixelWidth * source.pixelHeight * 4, 0),
  };
}

/**
 * Plays each battle for `ms` milliseconds. Returns the object counts after each battle, when the game shows the map
 * again.
 */
export async function leftovers(setups: BattleSetup[], ms: number): Promise<Counts[]> {
  const after: Counts[] = [];
  for (const setup of setups) {
    await startBattle(setup);
    await wait(ms);
    await endBattle();
    after.push(countObjects());
  }
  return after;
}
