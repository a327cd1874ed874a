import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import type { BattleSetup } from '../../src/battle/sim/types';
import { readProps } from '../../src/core/readProps';
import { Text } from '../../src/core/texts';
import { CellKind, type HuntUnit, canReach, mapRowId, readUnits } from '../../src/pve/treasureHunt/huntRules';
import { openStage } from '../battle/battleSetup';
import { onBattle } from '../battle/battles';
import { strengthen } from '../battle/strengthen';
import { shareLeft, takeWounds, withWounds, woundHeroes } from '../battle/wounds';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { give, multiplyRewards } from '../player/rewards';

import { enterCell } from './treasureHuntMoves';
import { type Run, TREASURE_HUNT, cellOf, enemiesInFront, enemyOf, stageRow, treasureHuntOf } from './treasureHuntRun';

// Battles of the treasure hunt, for cells with enemies. The player fights with one of his teams, and wins the cell for
// all.
//
// The enemies of the next row keep their wounds if they have won a battle (`run.enemies`). The player's heroes keep
// theirs until the run ends (`hunt.wounds`).

/** Reward of a battle, as a multiple of the stage's reward for one point of power. */
const BATTLE_FACTOR = 3;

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
