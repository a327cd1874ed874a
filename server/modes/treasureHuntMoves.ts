import type { BattleSetup } from '../../src/battle/sim/types';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { readProps } from '../../src/core/readProps';
import { Text } from '../../src/core/texts';
import {
  canReach,
  CellKind,
  ENDED_SHORT,
  type HuntUnit,
  mapRowId,
  readUnits,
} from '../../src/pve/treasureHunt/huntRules';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { give, multiplyRewards } from '../player/rewards';
import { strengthen } from '../battle/strengthen';
import { row, type Row } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { takeWounds, withWounds, shareLeft, woundHeroes } from '../battle/wounds';
import { meetMerchant } from '../shop/timeShops';
import { openStage } from '../battle/battleSetup';
import {
  TREASURE_HUNT,
  type Run,
  type Hunt,
  treasureHuntOf,
  stageRow,
  cellOf,
  enemyOf,
  enemiesInFront,
} from './treasureHuntRun';
import { mapData } from './treasureHuntRecords';

// Moves of the player's teams into the next row of the map. `enterCell` gives what a cell holds; a cell with enemies
// must first be won in a battle. After the last row the run ends (`endRun`).
//
// The present run is `hunt.run`. Its `floor` is the next row, and its `column` is where the teams are now. Its `enemies`
// are those of the next row who have won a battle and keep their wounds from it. The player's heroes keep theirs until the
// run ends (`hunt.wounds`).

/** Rewards of a battle, a chest and the end of a run, as multiples of the stage's reward for one point of power. */
const BATTLE_FACTOR = 3;
const CHEST_FACTOR = 8;
const END_FACTOR = 12;

// Moves

/** Exploration points for entering a cell of the map, by kind of cell. */
const EXPLORATION = {
  [CellKind.GROUND]: 1,
  [CellKind.ENEMY]: 10,
  [CellKind.CHEST]: 6,
  [CellKind.BUFF]: 4,
  [CellKind.SHOP]: 4,
};

/**
 * Moves into a cell without enemies. Those with enemies are entered by a battle. `onWithoutBattle` first ends a battle
 * that the player has left.
 */
onWithoutBattle('ProtoCampaign_CampaignExplorationStepRowReq', ({ index: column }, context) => {
  const hunt = treasureHuntOf(context);
  const { run } = hunt;
  const stage = stageRow(hunt);
  need(run && stage && canReach(run.column, column));
  const cell = cellOf(stage.id, run.floor, column);
  need(cell && cell.kind !== CellKind.ENEMY);
  return enterCell(context, hunt, run, column);
});

/** Value of `finish` while the run continues. */
const NOT_FINISHED = 0;
/** Value of `floor` after the end of a run. */
const NO_RUN = 0;

/**
 * Moves the player's teams into a cell of the next row (`run.floor`) and gives what the cell holds. After the last row
 * the run ends; `finish` then tells the client with what result.
 */
function enterCell(context: Context, hunt: Hunt, run: Run, column: number) {
  const stage = stageRow(hunt)!;
  const { kind, parameter: buff } = cellOf(stage.id, run.floor, column)!;
  // Each row is a text with a digit for each cell: 1 for a visited one.
  const digits = run.cells[run.floor - 1];
  run.cells[run.floor - 1] = `${digits.slice(0, column - 1)}1${digits.slice(column)}`;
  hunt.explored = Math.min(stage.evtcount, hunt.explored + EXPLORATION[kind]);

  const awards: string[] = [];
  if (kind === CellKind.ENEMY) run.beaten++;
  if (kind === CellKind.BUFF) run.buffs.push(buff);
  if (kind === CellKind.SHOP) meetMerchant(context);
  if (kind === CellKind.CHEST) {
    run.opened++;
    awards.push(multiplyRewards(stage.rewards, CHEST_FACTOR));
  }

  run.column = column;
  run.floor++;
  run.enemies = {};
  const fbData = mapData(hunt, run);
  const wasLastRow = run.floor > stage.row;
  if (!wasLastRow) {
    give(context, awards.join());
    return { finish: NOT_FINISHED, fbData, awards };
  }
  // The client still shows the exploration points in `fbData`, which `endRun` resets.
  const { finish, reward } = endRun(hunt, stage);
  awards.push(reward);
  give(context, awards.join());
  return { finish, fbData: { ...fbData, floor: NO_RUN }, awards };
}

/**
 * Ends a run. If the stage is completely explored, the next one opens. `finish` is then the id of the explored stage,
 * otherwise `ENDED_SHORT`.
 */
function endRun(hunt: Hunt, stage: Row<'FB_DRUM'>): { finish: number; reward: string } {
  // All heroes recover before the next run.
  hunt.run = null;
  hunt.wounds = {};
  const isExplored = hunt.explored >= stage.evtcount;
  if (!isExplored) return { finish: ENDED_SHORT, reward: multiplyRewards(stage.rewards, END_FACTOR) };
  hunt.cleared = stage.id;
  hunt.explored = 0;
  return { finish: stage.id, reward: stage.firstRewards };
}

// Battles

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

onBattle(TREASURE_HUNT, {
  isBinding: true,
  /** Prepares the battle of one of the player's teams for a cell with enemies, in this column of the next row. */
  open(context, column, params) {
    const { player } = context;
    const hunt = treasureHuntOf(context);
    const { run } = hunt;
    const { rowId, teamNumber } = readParams(params);
    const stage = stageRow(hunt);
    need(run && stage);
    const { floor: nextRow } = run;
    need(rowId === mapRowId(stage.id, nextRow) && canReach(run.column, column));
    const cell = cellOf(stage.id, nextRow, column);
    const heroUids = hunt.teams[teamNumber - 1];
    need(cell?.kind === CellKind.ENEMY && heroUids?.some((uid) => uid > 0), Text.NO_TEAM);
    // `openStage` reads the team from here.
    teamsOf(player)[TREASURE_HUNT] = heroUids.join();
    const enemy = enemyOf(stage, nextRow, column, cell);
    const setup = withWounds(openStage(player, TREASURE_HUNT, column, enemy), hunt.wounds);
    const isAnyHeroLeft = setup.atkInfos.length > 0;
    need(isAnyHeroLeft, Text.NO_TEAM);
    addBuffsAndWounds(setup, run, column);
    return setup;
  },
  stake: (context) => ({ spoils: multiplyRewards(stageRow(treasureHuntOf(context))!.rewards, BATTLE_FACTOR) }),
  /** After a victory the player's teams move into the cell. After a defeat its enemies keep their wounds. */
  end(context, { instId: column, stars: isWon, outcome, setup, params, stake }) {
    const hunt = treasureHuntOf(context);
    const { run } = hunt;
    // The reward as it was at the start of the battle.
    const dropStr = isWon ? stake.spoils : '';
    give(context, dropStr);
    // Worlds of older versions may contain a battle for a row that the player's teams have already left.
    const isNextRow = run && readParams(params).rowId === mapRowId(stageRow(hunt)!.id, run.floor);
    if (!isNextRow) return { dropStr };
    takeWounds(setup, outcome, hunt.wounds);
    if (isWon) {
      const move = enterCell(context, hunt, run, column);
      // A client that shows the battle then animates the move. `rewardsForMail` exists only if the battle has ended
      // without the player.
      const isPlayerWatching = !context.rewardsForMail;
      if (isPlayerWatching) context.push('ProtoCampaign_CampaignExplorationStepRowReq', move);
      // A player who leaves a battle early has no `outcome`: the enemies are then as before.
    } else if (outcome) run.enemies[column] = enemiesLeft(readUnits(enemiesInFront(hunt)[column] ?? ''), outcome);
    return { dropStr };
  },
});

/** Reads the parameters of a battle, "row,team": the id of the map's row, and the number of the player's team. */
function readParams(params: string): { rowId: number; teamNumber: number } {
  const [rowId, teamNumber] = params.split(',').map(Number);
  return { rowId, teamNumber };
}

/** Strengthens the player's team by the buffs found in this run, and weakens enemies who were wounded in it. */
function addBuffsAndWounds(setup: BattleSetup, run: Run, column: number): void {
  const buffs = run.buffs.flatMap((id) => readProps(row('HBUFF', id)?.prop));
  strengthen(setup.atkInfos, buffs);

  const woundedTeam = run.enemies[column];
  if (!woundedTeam) return;
  setup.defInfos = setup.defInfos.filter(({ heroInfo, armyInfo: soldiers }, i) => {
    const { hp, troopHp } = woundedTeam[i];
    woundHeroes(heroInfo, hp);
    if (soldiers) woundHeroes(soldiers, troopHp);
    const isAlive = hp > 0;
    return isAlive;
  });
}

/** The enemies after a fight that they have won, with their remaining health. */
function enemiesLeft(units: readonly HuntUnit[], outcome: BattleOutcome): HuntUnit[] {
  const { defArr: fighters } = outcome.data;
  return units.map((unit) => {
    const hero = fighters.find(({ type, defId }) => type === UNIT_TYPE_HERO && defId === unit.id);
    const soldiers = fighters.find(({ type, place }) => type === UNIT_TYPE_SOLDIER && place === hero?.place);
    return { ...unit, hp: shareLeft(hero), troopHp: shareLeft(soldiers) };
  });
}
