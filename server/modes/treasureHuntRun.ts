import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { addDueSweeps } from '../../src/pve/breakingRanks/breakingRules';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import {
  type Cell,
  cellAt,
  CellKind,
  type HuntUnit,
  mapRowId,
  unitsText,
  TEAMS,
} from '../../src/pve/treasureHunt/huntRules';
import type { Context } from '../core/Context';
import { fairPower } from '../player/powers';
import { numberSetting, row, type Row } from '../core/tables';
import type { Wounds } from '../battle/wounds';
import { translate } from '../core/translation';
import type { NpcTeam } from '../../src/battle/rules';
import { enemyTeam } from '../battle/battleSetup';
import { heroesOf } from '../heroes/heroes';

// The state of a player's treasure hunt, the enemies on the map, and how clients receive both.
//
// A hunt leads through stages. The map of a stage has rows (`floor`) and columns: the player's teams stand on a cell of
// one row, and choose a cell of the next. The exploration points that they find are kept from run to run. With enough
// of them, the next stage opens at the end of a run.

export const TREASURE_HUNT = BattleType.COMBAT_TYPE_XUNBAO;

/**
 * Enemy teams, by the parameter of their cell. `share` is their power as a share of `fairPower`: a player splits his
 * heroes into three teams, so each of them is far weaker than his best five.
 */
export const ENEMY_TEAMS: Record<number, { name: string; chief: number; share: number }> = {
  7001: { name: translate('Scouts'), chief: 1107, share: 0.16 },
  7002: { name: translate('Bandits'), chief: 1102, share: 0.2 },
  7003: { name: translate('Deserters'), chief: 1205, share: 0.25 },
  7004: { name: translate('Raiders'), chief: 1209, share: 0.3 },
  7005: { name: translate('Grave Robbers'), chief: 1313, share: 0.35 },
  7009: { name: translate('Keeper of the Hoard'), chief: 1016, share: 0.45 },
};

export interface Run {
  /** The row of the map that the player's teams can enter next, counted from 1. */
  floor: number;
  /** Column in which the player's teams are, counted from 1. */
  column: number;
  /** Rows of the map as texts with a digit for each cell: 1 if the player's teams were there. */
  cells: string[];
  /** Ids of the buffs found in this run, and its numbers of beaten enemy teams and of opened chests. */
  buffs: number[];
  beaten: number;
  opened: number;
  /** Enemies in the next row that have won against a team, with their remaining health, by column. */
  enemies: Record<string, HuntUnit[]>;
}

export interface Hunt {
  /** Number of completely explored stages. */
  cleared: number;
  /** Exploration points of the next stage. They are kept from run to run. */
  explored: number;
  /** Points of power, which sweeps use up. They return with time, and can be bought. */
  power: number;
  /** When the next point of power returns, in server seconds. */
  next: number;
  /** Hero uids of each team, one for each of the six places. */
  teams: number[][];
  wounds: Wounds;
  run: Run | null;
}

/** The player's treasure hunt, with the power that has returned since the last call. */
export function treasureHuntOf({ player, now }: Pick<Context, 'player' | 'now'>): Hunt {
  const mostPower = numberSetting(Setting.MOST_HUNT_POWER);
  const hunt = player.slice<Hunt>('treasureHunt', () => ({
    cleared: 0,
    explored: 0,
    power: mostPower,
    next: 0,
    teams: [],
    wounds: {},
    run: null,
  }));
  if (isPowerFull(hunt)) return hunt;
  const secondsPerPoint = numberSetting(Setting.SECONDS_PER_HUNT_POWER);
  // Power returns like sweeps in other modes: one point after a fixed time.
  const { sweeps: power, next } = addDueSweeps(hunt.power, hunt.next, now, mostPower, secondsPerPoint);
  return Object.assign(hunt, { power, next });
}

export const isPowerFull = ({ power }: Hunt): boolean => power >= numberSetting(Setting.MOST_HUNT_POWER);

/** The stage that the player explores now. Undefined when he has explored all. */
export const stageRow = (hunt: Hunt) => row('FB_DRUM', hunt.cleared + 1);
export const cellOf = (stage: number, floor: number, column: number) =>
  cellAt(row('FB_DRUM_MAP', mapRowId(stage, floor)), column);

/** The enemy team on a cell of the map. */
export function enemyOf(
  { lv: level }: Row<'FB_DRUM'>,
  floor: number,
  column: number,
  { parameter: group }: Cell,
): NpcTeam {
  const { chief, share } = ENEMY_TEAMS[group];
  return { stage: `hunt${level}-${floor}-${column}`, level, power: Math.round(fairPower(level) * share), chief };
}

/** The enemy teams in the next row of the map by column, each as "hero,health,troop,health;…". */
export function enemiesInFront(hunt: Hunt): Record<number, string> {
  const stage = stageRow(hunt);
  const { run } = hunt;
  if (!stage || !run) return {};
  const { list: columnCount } = stage;
  const { floor: nextRow } = run;
  const teamTexts: Record<number, string> = {};
  for (let column = 1; column <= columnCount; column++) {
    const cell = cellOf(stage.id, nextRow, column);
    if (cell?.kind !== CellKind.ENEMY) continue;
    // Enemies that have beaten one of the player's teams keep their wounds.
    const woundedTeam = run.enemies[column];
    teamTexts[column] = unitsText(woundedTeam ?? unhurtUnits(enemyOf(stage, nextRow, column, cell)));
  }
  return teamTexts;
}

const unhurtUnits = (enemy: NpcTeam): HuntUnit[] =>
  enemyTeam(enemy).map(({ heroInfo, armyInfo: soldiers }) => ({
    id: heroInfo.defId,
    hp: FULL_HEALTH,
    troop: soldiers?.defId ?? 0,
    troopHp: soldiers ? FULL_HEALTH : 0,
  }));

// The treasure hunt for clients

/** The player's progress and power in the treasure hunt, for the client. */
export function huntInfo(context: Context) {
  const hunt = treasureHuntOf(context);
  const { cleared: lastExploredStage, explored: pointsInNextStage, power } = hunt;
  const isOnRun = !!hunt.run;
  const hasBegunNextStage = isOnRun || pointsInNextStage > 0;
  // When the last point of power has returned, in server seconds; 0 if the power is full. Clients add the time for a
  // point, to show when the next one returns.
  const lastPowerAt = isPowerFull(hunt) ? 0 : Math.floor(hunt.next - numberSetting(Setting.SECONDS_PER_HUNT_POWER));
  return {
    sweep: lastExploredStage,
    power,
    val: pointsInNextStage,
    resetTime: BigInt(lastPowerAt),
    isInFb: Number(isOnRun),
    maxFid: hasBegunNextStage ? lastExploredStage + 1 : lastExploredStage,
  };
}

export const sendInfo = (context: Context) =>
  context.push('ProtoCampaign_CampaignExplorationInfoReq', huntInfo(context));

/** The map of a run for the client. */
export const mapData = ({ explored }: Hunt, { floor, column, cells, buffs, beaten, opened }: Run) => ({
  floor,
  index: column,
  exinfos: cells,
  val: explored,
  buffs: buffs.join(),
  curinfos: [beaten, opened],
});

const UNHURT = { hp: FULL_HEALTH, soldierHp: FULL_HEALTH };

/** The player's teams with the remaining health of their heroes, for the client. */
export const teamInfo = ({ player, now }: Pick<Context, 'player' | 'now'>) => {
  const { teams, wounds } = treasureHuntOf({ player, now });
  const unitOf = (heroUid: number): HuntUnit => {
    const troop = heroesOf(player)[heroUid]?.troop ?? 0;
    const { hp, soldierHp } = wounds[heroUid] ?? UNHURT;
    const isPlaceTaken = heroUid > 0;
    // `id` is the hero's uid here. In enemy teams it is the id of his template.
    return { id: heroUid, hp: isPlaceTaken ? hp : 0, troop, troopHp: troop ? soldierHp : 0 };
  };
  return { teamArr: Array.from({ length: TEAMS }, (_, team) => unitsText((teams[team] ?? []).map(unitOf))) };
};
