import { canReach, CellKind, ENDED_SHORT } from '../../src/pve/treasureHunt/huntRules';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { give, multiplyRewards } from '../player/rewards';
import type { Row } from '../core/tables';
import { meetMerchant } from '../shop/timeShops';
import { type Run, type Hunt, treasureHuntOf, stageRow, cellOf, mapData } from './treasureHuntRun';

// Moves of the player's teams into the next row of the map. `enterCell` gives what a cell holds; a cell with enemies
// must first be won in a battle (`treasureHuntBattles`). After the last row the run ends (`endRun`).
//
// The present run is `hunt.run`. Its `floor` is the next row, and its `column` is where the teams are now.

/** Rewards of a chest and of the end of a run, as multiples of the stage's reward for one point of power. */
const CHEST_FACTOR = 8;
const END_FACTOR = 12;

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
export function enterCell(context: Context, hunt: Hunt, run: Run, column: number) {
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
