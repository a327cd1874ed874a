import { BattleData } from './BattleData';
import { BattleProcessControler } from './BattleProcessControler';
import { BattleTemplate } from './BattleTemplate';
import { TemplateReaderServer } from './TemplateReaderServer';
import type { BattleOptions, BattleSetup, BattleTables } from './types';

export interface BattleOutcome {
  /** 0 is a defeat of the attacker, 3 the best victory. */
  star: number;
  /** The text that client and server compare. */
  result: string;
  /** Damage dealt by connect skills, when the setup asks for it. */
  assist: number;
  data: BattleData;
}

/** Makes the tables the battle's own; nothing happens when they are in use already. */
export function useTables(tables: BattleTables): void {
  const isNew = TemplateReaderServer.initTemplateNew(tables);
  if (!isNew && BattleTemplate.TemplateReader === TemplateReaderServer) return;
  BattleTemplate.TemplateReader = TemplateReaderServer;
  BattleTemplate.initConfig();
}

/** A battle ready to start: attach a `playControl`, call `skillOnStart`, then `frameLoop` step by step, or `jumpBattleToEnd`. */
export function openBattle(
  setup: BattleSetup,
  tables: BattleTables,
  options: BattleOptions = {},
  onEnd?: () => void,
): BattleProcessControler {
  useTables(tables);
  const data = new BattleData(options);
  data.data = setup;
  const controller = BattleProcessControler.createProcessCtrl();
  controller.init(data, onEnd);
  return controller;
}

/** Fights a battle to its end, without a screen. */
export function runBattle(
  setup: BattleSetup,
  tables: BattleTables,
  options: BattleOptions = { isServer: true },
): BattleOutcome {
  const controller = openBattle(setup, tables, options);
  controller.quickEnd = true;
  const result = controller.jumpBattleToEnd();
  const { battleData: data } = controller;
  return { star: data.star, result, assist: data.fallskillhurt, data };
}
