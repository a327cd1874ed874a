import { ManageBasis } from '../../src/core/ManageBasis';
import { SceneType } from '../../src/core/SceneType';
import { TemplateReader } from '../../src/core/TemplateReader';
import { root } from '../../src/engine/ui/UiRoot';
import { CampaginLogic } from '../../src/battle/CampaginLogic';
import '../../src/app/features';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { BattleTemplate } from '../../src/battle/sim/BattleTemplate';
import { sampleSetup } from '../../src/battle/testing/sampleBattle';
import { BattleScene } from '../../src/battle/view/BattleScene';
import { loadPanelCode, startPanels } from '../../src/ui/framework/testing/panels';
import { partOf } from '../../src/core/testing/partOf';

const BATTLES = 10;

/** Measures the script time of a usual battle at double speed, without drawing. */
export async function run(): Promise<string[]> {
  await loadPanelCode();
  const world = startPanels({}, { getHeadId: 1, getTotalPower: () => 1000 });
  const { log, debug } = console;
  console.log = console.debug = () => {};
  ManageBasis.SceneManage = {
    CurrSceneID: SceneType.BATTLE,
    changeScene: (_id: number, _force: boolean, shown: { run(): void }) => shown.run(),
  } as never;
  ManageBasis.PlayerLogic = partOf({ sendPlayerLogPanel: () => {} });
  BattleTemplate.TemplateReader = TemplateReader;
  BattleTemplate.initConfig();
  root.addChildAt(BattleScene.inst, 0);
  BattleScene.inst.SceneEnable();
  let over = false;
  CampaginLogic.reqBattleRewards = () => void (over = true);

  const times: number[] = [];
  for (let seed = 0; seed <= BATTLES; seed++) {
    over = false;
    CampaginLogic.beginBattle(sampleSetup({ seed }), 1);
    world.advance(5000);
    await world.settle();
    BattleConfig.PLAY_SPEED_PLAYER = BattleConfig.PLAY_SPEED_NOW = BattleConfig.PLAY_SPEED[1];
    while (!over) {
      const start = performance.now();
      world.frame();
      // The first battle is not measured, because the engine still compiles code during it.
      if (seed) times.push(performance.now() - start);
    }
  }
  Object.assign(console, { log, debug });
  times.sort((a, b) => a - b);
  const at = (share: number) => times[Math.floor(share * (times.length - 1))].toFixed(1);
  return [
    `a battle at double speed takes ${at(0.5)} ms of script a frame, ${at(0.99)} ms in the slowest hundredth, ${at(1)} ms at most`,
  ];
}
