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
import { buyAttempts, onPurchase, useAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { enemyTeam, onBattle, onWithoutBattle, openStage } from '../battle/battles';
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

const TYPE = BattleType.COMBAT_TYPE_XUNBAO;
const { INSTANCE_XB } = FunctionManageIdx;
const { PURCHASE_ID_XB: POWER_PURCHASE } = GameDataConfig;
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const POWER_COUNTER = 'power';
const UNHURT = { hp: FULL_HEALTH, soldierHp: FULL_HEALTH };

/** Exploration points for entering a cell of the map, by kind of cell. */
const EXPLORATION = {
  [CellKind.GROUND]: 1,
  [CellKind.ENEMY]: 10,
  [CellKind.CHEST]: 6,
  [CellKind.BUFF]: 4,
  [CellKind.SHOP]: 4,
};
/** Rewards of a chest and of the end of a run, as multiples of the stage's reward for one point of power. */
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
  cleared: number;
  /** Exploration points of the next stage. They are kept from run to run. */
  explored: number;
  power: number;
  next: number;
  /** Hero uids of each team, one for each of the six places. */
  teams: number[][];
  wounds: Wounds;
  run: Run | null;
}

export function treasureHuntOf({ player, now }: Pick<Context, 'player' | 'now'>): Hunt {
  const hunt = player.slice<Hunt>('treasureHunt', () => ({
    cleared: 0,
    explored: 0,
    power: numberSetting(Setting.MOST_HUNT_POWER),
    next: 0,
    teams: [],
    wounds: {},
    run: null,
  }));
  if (hunt.power >= numberSetting(Setting.MOST_HUNT_POWER)) return hunt;
  const { sweeps, next } = addDueSweeps(
    hunt.power,
    hunt.next,
    now,
    numberSetting(Setting.MOST_HUNT_POWER),
    numberSetting(Setting.SECONDS_PER_HUNT_POWER),
  );
  return Object.assign(hunt, { power: sweeps, next });
}

const stageRow = (hunt: Hunt) => row('FB_DRUM', hunt.cleared + 1);
const cellOf = (stage: number, floor: number, column: number) =>
  cellAt(row('FB_DRUM_MAP', mapRowId(stage, floor)), column);

/** The goods of a stage are on sale as soon as the player may explore the stage, not only after he has completed it. */
restrictShop(GameDataConfig.SHOP_TYPE_XB, (context, { fblv }) => {
  const hunt = treasureHuntOf(context);
  const next = stageRow(hunt);
  return hunt.cleared + Number(!!next && next.lv <= attributesOf(context.player)[LEVEL]) >= fblv;
});

// State for the client

function info(context: Context) {
  const hunt = treasureHuntOf(context);
  const isFull = hunt.power >= numberSetting(Setting.MOST_HUNT_POWER);
  return {
    sweep: hunt.cleared,
    power: hunt.power,
    val: hunt.explored,
    resetTime: isFull ? 0n : BigInt(Math.floor(hunt.next - numberSetting(Setting.SECONDS_PER_HUNT_POWER))),
    isInFb: Number(!!hunt.run),
    maxFid: hunt.cleared + Number(!!hunt.run || hunt.explored > 0),
  };
}

const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignExplorationInfoReq', info(context));

const mapData = ({ explored }: Hunt, { floor, column, cells, buffs, beaten, opened }: Run) => ({
  floor,
  index: column,
  exinfos: cells,
  val: explored,
  buffs: buffs.join(),
  curinfos: [beaten, opened],
});

function enemyOf({ lv }: Row<'FB_DRUM'>, floor: number, column: number, { parameter }: Cell) {
  const { chief, share } = ENEMY_TEAMS[parameter];
  return { stage: `hunt${lv}-${floor}-${column}`, level: lv, power: Math.round(fairPower(lv) * share), chief };
}

/** Enemy teams in the next row of the map, by column. */
function enemiesInFront(hunt: Hunt): Record<number, string> {
  const stage = stageRow(hunt);
  const { run } = hunt;
  if (!stage || !run) return {};
  const teamTexts: Record<number, string> = {};
  for (let column = 1; column <= stage.list; column++) {
    const cell = cellOf(stage.id, run.floor, column);
    if (cell?.kind !== CellKind.ENEMY) continue;
    const units =
      run.enemies[column] ??
      enemyTeam(enemyOf(stage, run.floor, column, cell)).map(({ heroInfo, armyInfo }) => ({
        id: heroInfo.defId,
        hp: FULL_HEALTH,
        troop: armyInfo?.defId ?? 0,
        troopHp: armyInfo ? FULL_HEALTH : 0,
      }));
    teamTexts[column] = unitsText(units);
  }
  return teamTexts;
}

const teamInfo = ({ player, now }: Pick<Context, 'player' | 'now'>) => {
  const hunt = treasureHuntOf({ player, now });
  return {
    teamArr: Array.from({ length: TEAMS }, (_, team) =>
      unitsText(
        (hunt.teams[team] ?? []).map((id) => {
          const troop = heroesOf(player)[id]?.troop ?? 0;
          const { hp, soldierHp } = hunt.wounds[id] ?? UNHURT;
          return { id, hp: id > 0 ? hp : 0, troop, troopHp: troop ? soldierHp : 0 };
        }),
      ),
    ),
  };
};

on('ProtoCampaign_CampaignExplorationInfoReq', (_request, context) => info(context));
on('ProtoCampaign_CampaignExplorationGetTeamReq', (_request, context) => teamInfo(context));
on('ProtoCampaign_CampaignExplorationNpcInfoReq', (_request, context) => ({
  npcInfo: enemiesInFront(treasureHuntOf(context)),
}));

// Teams, map and moves of a run

on('ProtoCampaign_CampaignExplorationCreTeamReq', ({ teamArrStr }, context) => {
  const hunt = treasureHuntOf(context);
  need(!hunt.run, Text.TEAMS_ARE_HUNTING);
  const wanted = readTeams(teamArrStr);
  const placed = wanted.map((team) => team.filter((uid) => uid > 0));
  const heroUids = placed.flat();
  need(wanted.length === TEAMS && wanted.every(({ length }) => length <= TEAM_PLACES), Text.NO_TEAM);
  need(heroUids.length && placed.every(({ length }) => length <= MAX_TEAM_HEROES), Text.NO_TEAM);
  need(
    new Set(heroUids).size === heroUids.length && heroUids.every((uid) => heroesOf(context.player)[uid]),
    Text.NO_TEAM,
  );
  hunt.teams = wanted.map((team) =>
    Array.from({ length: TEAM_PLACES }, (_, place) => (team[place] > 0 ? team[place] : -1)),
  );
});

/** Opens the map. This request also begins a run. */
on('ProtoCampaign_CampaignExplorationFbReq', (_request, context) => {
  const hunt = treasureHuntOf(context);
  const stage = stageRow(hunt);
  need(stage && isOpen(context.player, INSTANCE_XB), Text.NOT_OPEN);
  need(attributesOf(context.player)[LEVEL] >= stage.lv);
  need(
    hunt.teams.flat().some((uid) => uid > 0),
    Text.NO_TEAM,
  );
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

/**
 * Moves the player's teams into a cell of the next row and gives what the cell holds. After the last row the run ends.
 */
function enterCell(context: Context, hunt: Hunt, run: Run, column: number) {
  const stage = stageRow(hunt)!;
  const { kind, parameter } = cellOf(stage.id, run.floor, column)!;
  const digits = run.cells[run.floor - 1];
  run.cells[run.floor - 1] = `${digits.slice(0, column - 1)}1${digits.slice(column)}`;
  hunt.explored = Math.min(stage.evtcount, hunt.explored + EXPLORATION[kind]);
  const awards: string[] = [];
  if (kind === CellKind.ENEMY) run.beaten++;
  if (kind === CellKind.BUFF) run.buffs.push(parameter);
  if (kind === CellKind.SHOP) meetMerchant(context);
  if (kind === CellKind.CHEST) {
    run.opened++;
    awards.push(multiplyRewards(stage.rewards, CHEST_FACTOR));
  }
  run.column = column;
  run.floor++;
  run.enemies = {};
  let result = 0;
  const fbData = mapData(hunt, run);
  if (run.floor > stage.row) {
    const isExplored = hunt.explored >= stage.evtcount;
    result = isExplored ? stage.id : ENDED_SHORT;
    awards.push(isExplored ? stage.firstRewards : multiplyRewards(stage.rewards, END_FACTOR));
    if (isExplored) {
      hunt.cleared = stage.id;
      hunt.explored = 0;
    }
    // All heroes recover before the next run.
    hunt.run = null;
    hunt.wounds = {};
    fbData.floor = 0;
  }
  give(context, awards.join());
  return { finish: result, fbData, awards };
}

onWithoutBattle('ProtoCampaign_CampaignExplorationStepRowReq', ({ index }, context) => {
  const hunt = treasureHuntOf(context);
  const { run } = hunt;
  need(run && canReach(run.column, index));
  const cell = cellOf(hunt.cleared + 1, run.floor, index);
  need(cell && cell.kind !== CellKind.ENEMY);
  return enterCell(context, hunt, run, index);
});

function weakenEnemies(setup: BattleSetup, units: readonly HuntUnit[]): void {
  setup.defInfos = setup.defInfos.filter(({ heroInfo, armyInfo }, i) => {
    const { hp, troopHp } = units[i];
    woundHeroes(heroInfo, hp);
    if (armyInfo) woundHeroes(armyInfo, troopHp);
    return hp > 0;
  });
}

/** The enemies after a fight that they have won, with their remaining health. */
function enemiesLeft(units: readonly HuntUnit[], outcome: BattleOutcome): HuntUnit[] {
  const { defArr } = outcome.data;
  return units.map((unit) => {
    const hero = defArr.find(({ type, defId }) => type === UNIT_TYPE_HERO && defId === unit.id);
    const soldiers = defArr.find(({ type, place }) => type === UNIT_TYPE_SOLDIER && place === hero?.place);
    return { ...unit, hp: shareLeft(hero), troopHp: shareLeft(soldiers) };
  });
}

const unitsOf = (hunt: Hunt, column: number): HuntUnit[] => readUnits(enemiesInFront(hunt)[column] ?? '');

onBattle(TYPE, {
  isBinding: true,
  open(context, column, params) {
    const { player } = context;
    const hunt = treasureHuntOf(context);
    const { run } = hunt;
    const [mapRow, team] = params.split(',').map(Number);
    const stage = stageRow(hunt);
    need(run && stage && mapRow === mapRowId(stage.id, run.floor) && canReach(run.column, column));
    const cell = cellOf(stage.id, run.floor, column);
    const uids = hunt.teams[team - 1];
    need(cell?.kind === CellKind.ENEMY && uids?.some((uid) => uid > 0), Text.NO_TEAM);
    teamsOf(player)[TYPE] = uids.join();
    const setup = withWounds(openStage(player, TYPE, column, enemyOf(stage, run.floor, column, cell)), hunt.wounds);
    need(setup.atkInfos.length, Text.NO_TEAM);
    strengthen(
      setup.atkInfos,
      run.buffs.flatMap((id) => readProps(row('HBUFF', id)?.prop)),
    );
    if (run.enemies[column]) weakenEnemies(setup, run.enemies[column]);
    return setup;
  },
  stake: (context) => ({ spoils: multiplyRewards(stageRow(treasureHuntOf(context))!.rewards, 3) }),
  end(context, { instId: column, stars, outcome, setup, params, stake }) {
    const hunt = treasureHuntOf(context);
    const { run } = hunt;
    const dropStr = stars ? stake.spoils : '';
    give(context, dropStr);
    // Worlds of older versions may contain a battle for a row that the player's teams have already left.
    if (!run || Number(params.split(',')[0]) !== mapRowId(stageRow(hunt)!.id, run.floor)) return { dropStr };
    takeWounds(setup, outcome, hunt.wounds);
    if (!stars) {
      if (outcome) run.enemies[column] = enemiesLeft(unitsOf(hunt, column), outcome);
      return;
    }
    const step = enterCell(context, hunt, run, column);
    // The client animates this move after the battle. `spoils` is set if the battle ended without the player: then
    // there is nothing to animate.
    if (!context.spoils) context.push('ProtoCampaign_CampaignExplorationStepRowReq', step);
    return { dropStr };
  },
});

on('ProtoCampaign_CampaignExplorationRebornReq', ({ groupId }, context) => {
  const hunt = treasureHuntOf(context);
  const uids = hunt.teams[groupId - 1] ?? [];
  need(hunt.run && uids.some((uid) => hunt.wounds[uid]));
  useAttempts(context, TYPE);
  for (const uid of uids) delete hunt.wounds[uid];
  context.push('ProtoCampaign_CampaignExplorationGetTeamReq', teamInfo(context));
});

// Power and sweeps

onPurchase(POWER_PURCHASE, (context, count) => {
  treasureHuntOf(context).power += count * row('PURCHASE', POWER_PURCHASE)!.time;
  sendInfo(context);
});

on('ProtoCampaign_CampaignExplorationBuyPowerReq', (_request, context) => buyAttempts(context, POWER_PURCHASE, 1));

/** Gives the stage's reward once for every point of power. */
function sweep(context: Context, id: number): string[] {
  const hunt = treasureHuntOf(context);
  const stage = row('FB_DRUM', id);
  need(stage && id <= hunt.cleared, Text.STAGES_BEFORE_FIRST);
  need(hunt.power >= stage.swapsteps, Text.NOT_ENOUGH);
  const wasFull = hunt.power >= numberSetting(Setting.MOST_HUNT_POWER);
  hunt.power -= stage.swapsteps;
  if (wasFull) hunt.next = context.now + numberSetting(Setting.SECONDS_PER_HUNT_POWER);
  give(context, multiplyRewards(stage.rewards, stage.swapsteps));
  countChallenge(context, INSTANCE_XB, stage.swapsteps, POWER_COUNTER);
  sendInfo(context);
  return Array.from({ length: stage.swapsteps }, () => stage.rewards);
}

on('ProtoCampaign_CampaignExplorationSweepReq', ({ fid }, context) => ({ awards: sweep(context, fid) }));

councilSweeps.set(FBInteriorID.XB, {
  purchase: POWER_PURCHASE,
  isShort: (context, [stage]) => treasureHuntOf(context).power < Number(row('FB_DRUM', Number(stage))?.swapsteps),
  sweep: (context, [stage]) => sweep(context, Number(stage)).join(),
});
