import { BattleData } from './BattleData';
import { BattleProcessControler } from './BattleProcessControler';
import { BattleTemplate } from './BattleTemplate';
import { TemplateReaderServer } from './TemplateReaderServer';
import type { BattleOptions, BattleSetup, BattleTables } from './types';

export interface BattleOutcome {
  /** 0: the attacker lost. 3: the best victory. */
  star: number;
  /** The result text, which client and server compare. */
  result: string;
  /** Damage by connect skills (reactions to a buff on an enemy), if the setup asks for it (`oriPlayer`). */
  assist: number;
  data: BattleData;
}

/** Makes all battles read `tables` from now on. */
export function useTables(tables: BattleTables): void {
  const isNew = TemplateReaderServer.initTemplateNew(tables);
  if (!isNew && BattleTemplate.TemplateReader === TemplateReaderServer) return;
  BattleTemplate.TemplateReader = TemplateReaderServer;
  BattleTemplate.initConfig();
}

/**
 * Creates a battle that is ready to start. Attach a `playControl`, call `skillOnStart`, then `frameLoop` for each step,
 * or `jumpBattleToEnd`.
 */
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

/** Runs a battle to its end without a screen. */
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
