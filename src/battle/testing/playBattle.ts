import type { BattleData } from '../sim/BattleData';
import type { BattleProcessControler } from '../sim/BattleProcessControler';
import { openBattle } from '../sim/runBattle';
import { BattleLogic } from '../sim/BattleLogic';
import type { BattleOptions, BattlePlayControl, BattleSetup, BattleTables } from '../sim/types';

/** A play control that shows nothing and calls back after some frames, as a real presentation does. */
class SlowView implements BattlePlayControl {
  readonly calls: string[] = [];
  private waiting: { left: number; answer: () => void; isTeamSkill: boolean }[] = [];

  constructor(private readonly delay = 7) {}

  /** Called once per frame. */
  pass(): void {
    for (const wait of this.waiting) wait.left -= 1;
    const due = this.waiting.filter((wait) => wait.left <= 0);
    this.waiting = this.waiting.filter((wait) => wait.left > 0);
    for (const { answer } of due) answer();
  }
  private later(answer: () => void, isTeamSkill = false): void {
    this.waiting.push({ left: this.delay, answer, isTeamSkill });
  }
  get isBusy(): boolean {
    return this.waiting.length > 0;
  }

  rush(): void {
    this.calls.push('rush');
  }
  rushEnd(): void {
    this.calls.push('rushEnd');
  }
  playDieByIndex(): void {}
  syncPoint(): void {}
  refreshSec(): void {}
  playBuff(): void {}
  playPowerSkillPre(): void {}
  playSkill(): void {}
  playSkillAfter(): void {}
  playRevive(): void {
    this.calls.push('revive');
  }
  playTeamSkill(controller: BattleProcessControler): void {
    this.calls.push('teamSkill');
    this.later(() => controller.doCskillContinue(), true);
  }
  playBattleEnd(quickEnd: boolean, newWave: boolean, done: () => void): void {
    this.calls.push(newWave ? 'wave' : 'end');
    if (quickEnd) done();
    else this.later(done);
  }
  jumpBattleToEnd(): void {
    this.calls.push('jump');
    // Skipping ends the display of a connect skill (a reaction to a buff on an enemy), but not that of the end of a
    // wave or a battle.
    this.waiting = this.waiting.filter((wait) => !wait.isTeamSkill);
  }
}

interface PlayOptions extends BattleOptions {
  /** Number of frames after which the rest of the battle is skipped. */
  skipAfter?: number;
  onFrame?: (battle: BattleData, frame: number) => void;
}

/** Plays a battle step by step with a `SlowView`. With `skipAfter`, the rest is skipped. */
export function playBattle(
  setup: BattleSetup,
  tables: BattleTables,
  options: PlayOptions = {},
): { result: string; data: BattleData; view: SlowView; ended: number } {
  let ended = 0;
  const controller = openBattle(setup, tables, options, () => {
    ended += 1;
  });
  const view = new SlowView();
  controller.playControl = view;
  const { battleData: data } = controller;

  const { skipAfter = Infinity, onFrame } = options;
  if (skipAfter > 0) controller.skillOnStart();
  for (let frame = 0; frame < skipAfter && ended === 0; frame++) {
    controller.frameLoop();
    onFrame?.(data, frame);
    view.pass();
    if (frame > 100_000) throw new Error(`battle ${setup.mask} does not end`);
  }

  const result = ended > 0 ? BattleLogic.getResultValidStr(data) : controller.jumpBattleToEnd();
  while (view.isBusy) view.pass();
  return { result, data, view, ended };
}
