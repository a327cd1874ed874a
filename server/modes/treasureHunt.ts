import type { BattleSetup } from '../../src/battle/sim/types';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { addDueSweeps } from '../../src/pve/breakingRanks/breakingRules';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import {
  canReach,
  type Cell,
  cellAt,
  CellKind,
  ENDED_SHORT,
  type HuntUnit,
  mapRowId,
  readUnits,
  TEAMS,
  unitsText,
} from '../../src/pve/treasureHunt/huntRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { readTeams } from '../../src/pvp/godOfWarRules';
import { useAttempts } from './attempts';
import { buyAttempts, onPurchase } from './attemptSales';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { fairPower } from '../player/powers';
import { need } from '../core/Refusal';
import { give, multiplyRewards } from '../player/rewards';
import { strengthen } from '../battle/strengthen';
import { numberSetting, row, type Row } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { takeWounds, withWounds, type Wounds, shareLeft, woundHeroes } from '../battle/wounds';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { meetMerchant } from '../shop/timeShops';
import { translate } from '../core/translation';
import type { NpcTeam } from '../../src/battle/rules';
import { enemyTeam, openStage } from '../battle/battleSetup';

// The treasure hunt: the player sends three teams together through a map of cells, one row after the other. `enterCell`
// moves them into a cell and gives what it holds; a cell with enemies must first be won in a battle (`onBattle`). After
// the last row the run ends (`endRun`). When enough of a stage is explored, the next one opens.

const TREASURE_HUNT = BattleType.COMBAT_TYPE_XUNBAO;
const { INSTANCE_XB } = FunctionManageIdx;
const { PURCHASE_ID_XB: POWER_PURCHASE } = GameDataConfig;
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const POWER_COUNTER = 'power';
const UNHURT = { hp: FULL_HEALTH, soldierHp: FULL_HEALTH };
/** Written instead of a hero uid when a place in a team is empty. */
const EMPTY_PLACE = -1;

/** Exploration points for entering a cell of the map, by kind of cell. */
const EXPLORATION = {
  [CellKind.GROUND]: 1,
  [CellKind.ENEMY]: 10,
  [CellKind.CHEST]: 6,
  [CellKind.BUFF]: 4,
  [CellKind.SHOP]: 4,
};
/** Rewards of a battle, a chest and the end of a run, as multiples of the stage's reward for one point of power. */
const BATTLE_FACTOR = 3;
const CHEST_FACTOR = 8;
const END_FACTOR = 12;

/**
 * Enemy teams, by the parameter of their cell. `share` is their power as a share of `fairPower`: a player splits his
 * heroes into three teams, so each of them is far weaker than his best five.
 */
const ENEMY_TEAMS: Record<number, { name: string; chief: number; share: number }> = {
  7001: { name: translate('Scouts'), chief: 1107, share: 0.16 },
  7002: { name: translate('Bandits'), chief: 1102, share: 0.2 },
  7003: { name: translate('Deserters'), chief: 1205, share: 0.25 },
  7004: { name: translate('Raiders'), chief: 1209, share: 0.3 },
  7005: { name: translate('Grave Robbers'), chief: 1313, share: 0.35 },
  7009: { name: translate('Keeper of the Hoard'), chief: 1016, share: 0.45 },
};

interface Run {
  /** The row of the map that the player's teams can enter next, counted from 1. */
  floor: number;
  /** Column in which the player's teams are, counted from 1. */
  column: number;
  /** Rows of the map as texts with a digit for each cell: 1 if the player's teams were there. */
  cells: string[];
  buffs: number[];
  beaten: number;
  opened: number;
  /** Enemies in the next row that have won against a team, with their remaining health, by column. */
  enemies: Record<string, HuntUnit[]>;
}

interface Hunt {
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

const isPowerFull = ({ power }: Hunt): boolean => power >= numberSetting(Setting.MOST_HUNT_POWER);

/** The stage that the player explores now. Undefined when he has explored all. */
const stageRow = (hunt: Hunt) => row('FB_DRUM', hunt.cleared + 1);
const cellOf = (stage: number, floor: number, column: number) =>
  cellAt(row('FB_DRUM_MAP', mapRowId(stage, floor)), column);

/** The goods of a stage are on sale as soon as the player may explore the stage, not only after he has completed it. */
restrictShop(GameDataConfig.SHOP_TYPE_XB, (context, { fblv: stage }) => {
  const hunt = treasureHuntOf(context);
  const current = stageRow(hunt);
  const isCurrentOpen = !!current && current.lv <= attributesOf(context.player)[LEVEL];
  return hunt.cleared + Number(isCurrentOpen) >= stage;
});

// State for the client

/** The player's progress and power in the treasure hunt, for the client. */
function huntInfo(context: Context) {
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

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignExplorationInfoReq', huntInfo(context));

/** The map of a run for the client. */
const mapData = ({ explored }: Hunt, { floor, column, cells, buffs, beaten, opened }: Run) => ({
  floor,
  index: column,
  exinfos: cells,
  val: explored,
  buffs: buffs.join(),
  curinfos: [beaten, opened],
});

/** The enemy team on a cell of the map. */
function enemyOf({ lv: level }: Row<'FB_DRUM'>, floor: number, column: number, { parameter: group }: Cell): NpcTeam {
  const { chief, share } = ENEMY_TEAMS[group];
  return { stage: `hunt${level}-${floor}-${column}`, level, power: Math.round(fairPower(level) * share), chief };
}

/** Enemy teams in the next row of the map by column, as texts of `unitsText`. */
function enemiesInFront(hunt: Hunt): Record<number, string> {
  const stage = stageRow(hunt);
  const { run } = hunt;
  if (!stage || !run) return {};
  const teamTexts: Record<number, string> = {};
  for (let column = 1; column <= stage.list; column++) {
    const cell = cellOf(stage.id, run.floor, column);
    if (cell?.kind !== CellKind.ENEMY) continue;
    // Enemies that have beaten one of the player's teams keep their wounds.
    const woundedTeam = run.enemies[column];
    teamTexts[column] = unitsText(woundedTeam ?? unhurtUnits(enemyOf(stage, run.floor, column, cell)));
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

/** The player's teams with the remaining health of their heroes, for the client. */
const teamInfo = ({ player, now }: Pick<Context, 'player' | 'now'>) => {
  const { teams, wounds } = treasureHuntOf({ player, now });
  const unitOf = (heroUid: number): HuntUnit => {
    const troop = heroesOf(player)[heroUid]?.troop ?? 0;
    const { hp, soldierHp } = wounds[heroUid] ?? UNHURT;
    const isPlaceTaken = heroUid > 0;
    return { id: heroUid, hp: isPlaceTaken ? hp : 0, troop, troopHp: troop ? soldierHp : 0 };
  };
  return { teamArr: Array.from({ length: TEAMS }, (_, team) => unitsText((teams[team] ?? []).map(unitOf))) };
};

on('ProtoCampaign_CampaignExplorationInfoReq', (_request, context) => huntInfo(context));
on('ProtoCampaign_CampaignExplorationGetTeamReq', (_request, context) => teamInfo(context));
on('ProtoCampaign_CampaignExplorationNpcInfoReq', (_request, context) => ({
  npcInfo: enemiesInFront(treasureHuntOf(context)),
}));

// Teams, map and moves of a run

/** Saves the heroes of all teams. They cannot be changed during a run. */
on('ProtoCampaign_CampaignExplorationCreTeamReq', ({ teamArrStr }, context) => {
  const hunt = treasureHuntOf(context);
  need(!hunt.run, Text.TEAMS_ARE_HUNTING);
  const teams = readTeams(teamArrStr);
  const heroesOfTeams = teams.map((team) => team.filter((uid) => uid > 0));
  const heroUids = heroesOfTeams.flat();
  need(teams.length === TEAMS && teams.every(({ length }) => length <= TEAM_PLACES), Text.NO_TEAM);
  need(heroUids.length && heroesOfTeams.every(({ length }) => length <= MAX_TEAM_HEROES), Text.NO_TEAM);
  const isEachOnce = new Set(heroUids).size === heroUids.length;
  need(isEachOnce && heroUids.every((uid) => heroesOf(context.player)[uid]), Text.NO_TEAM);
  hunt.teams = teams.map((team) =>
    Array.from({ length: TEAM_PLACES }, (_, place) => (team[place] > 0 ? team[place] : EMPTY_PLACE)),
  );
});

/** Opens the map. This request also begins a run. */
on('ProtoCampaign_CampaignExplorationFbReq', (_request, context) => {
  const hunt = treasureHuntOf(context);
  const stage = stageRow(hunt);
  need(stage && isOpen(context.player, INSTANCE_XB), Text.NOT_OPEN);
  need(attributesOf(context.player)[LEVEL] >= stage.lv);
  const hasTeam = hunt.teams.flat().some((uid) => uid > 0);
  need(hasTeam, Text.NO_TEAM);

  hunt.run ??= {
    floor: 1,
    column: Math.ceil(stage.list / 2),
    cells: Array.from({ length: stage.row }, () => '0'.repeat(stage.list)),
    buffs: [],
    beaten: 0,
    opened: 0,
    enemies: {},
  };

  return {
    fbData: mapData(hunt, hunt.run),
    npcInfo: enemiesInFront(hunt),
    npcDesc: Object.fromEntries(Object.entries(ENEMY_TEAMS).map(([id, { name, chief }]) => [id, `${name}|${chief}`])),
  };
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

/** Moves into a cell without enemies. Those with enemies are entered by a battle. */
onWithoutBattle('ProtoCampaign_CampaignExplorationStepRowReq', ({ index: column }, context) => {
  const hunt = treasureHuntOf(context);
  const { run } = hunt;
  need(run && canReach(run.column, column));
  const cell = cellOf(hunt.cleared + 1, run.floor, column);
  need(cell && cell.kind !== CellKind.ENEMY);
  return enterCell(context, hunt, run, column);
});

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
    } else if (outcome) run.enemies[column] = enemiesLeft(enemiesAt(hunt, column), outcome);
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

const enemiesAt = (hunt: Hunt, column: number): HuntUnit[] => readUnits(enemiesInFront(hunt)[column] ?? '');

/** The enemies after a fight that they have won, with their remaining health. */
function enemiesLeft(units: readonly HuntUnit[], outcome: BattleOutcome): HuntUnit[] {
  const { defArr: fighters } = outcome.data;
  return units.map((unit) => {
    const hero = fighters.find(({ type, defId }) => type === UNIT_TYPE_HERO && defId === unit.id);
    const soldiers = fighters.find(({ type, place }) => type === UNIT_TYPE_SOLDIER && place === hero?.place);
    return { ...unit, hp: shareLeft(hero), troopHp: shareLeft(soldiers) };
  });
}

/** Heals the heroes of a team during a run. */
on('ProtoCampaign_CampaignExplorationRebornReq', ({ groupId: team }, context) => {
  const hunt = treasureHuntOf(context);
  const heroUids = hunt.teams[team - 1] ?? [];
  need(hunt.run && heroUids.some((uid) => hunt.wounds[uid]));
  useAttempts(context, TREASURE_HUNT);
  for (const uid of heroUids) delete hunt.wounds[uid];
  context.push('ProtoCampaign_CampaignExplorationGetTeamReq', teamInfo(context));
});

// Power and sweeps

onPurchase(POWER_PURCHASE, (context, count) => {
  treasureHuntOf(context).power += count * row('PURCHASE', POWER_PURCHASE)!.time;
  sendInfo(context);
});

on('ProtoCampaign_CampaignExplorationBuyPowerReq', (_request, context) => buyAttempts(context, POWER_PURCHASE, 1));

/**
 * Gives the reward of an explored stage without a run, as often as the table says. Each time costs one point of power.
 * Returns the rewards one by one.
 */
function sweepStage(context: Context, id: number): string[] {
  const hunt = treasureHuntOf(context);
  const stage = row('FB_DRUM', id);
  need(stage && id <= hunt.cleared, Text.STAGES_BEFORE_FIRST);
  const { swapsteps: sweepCount, rewards } = stage;
  need(hunt.power >= sweepCount, Text.NOT_ENOUGH);
  const wasFull = isPowerFull(hunt);
  hunt.power -= sweepCount;
  // The time until the next point returns begins when the power is no longer full.
  if (wasFull) hunt.next = context.now + numberSetting(Setting.SECONDS_PER_HUNT_POWER);
  give(context, multiplyRewards(rewards, sweepCount));
  countChallenge(context, INSTANCE_XB, sweepCount, POWER_COUNTER);
  sendInfo(context);
  return Array.from({ length: sweepCount }, () => rewards);
}

on('ProtoCampaign_CampaignExplorationSweepReq', ({ fid: stage }, context) => ({ awards: sweepStage(context, stage) }));

councilSweeps.set(FBInteriorID.XB, {
  purchase: POWER_PURCHASE,
  isShort: (context, [stage]) => treasureHuntOf(context).power < Number(row('FB_DRUM', Number(stage))?.swapsteps),
  sweep: (context, [stage]) => sweepStage(context, Number(stage)).join(),
});
