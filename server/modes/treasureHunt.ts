import type { BattleSetup } from '../../src/battle/sim/types';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { MOST_HEROES, PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { recovered } from '../../src/pve/breakingRanks/breakingRules';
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
const { PURCHASE_ID_XB: POWER } = GameDataConfig;
const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const POWER_SPENT = 'power';
const WELL = { hp: FULL_HEALTH, soldierHp: FULL_HEALTH };

/** Exploration points that entering a cell adds to its stage. */
const WORTH = {
  [CellKind.GROUND]: 1,
  [CellKind.ENEMY]: 10,
  [CellKind.CHEST]: 6,
  [CellKind.BUFF]: 4,
  [CellKind.SHOP]: 4,
};
/** Rewards of a chest and of the end of a run, as multiples of the stage's reward for one point of power. */
const IN_CHEST = 8;
const AT_THE_END = 12;

/**
 * Enemy teams, by the parameter of their cell. `share` is their power as a share of `fairPower`: a player splits his
 * heroes into three teams, so each of them is far weaker than his best five.
 */
const BANDS: Record<number, { name: string; chief: number; share: number }> = {
  7001: { name: translate('Scouts'), chief: 1107, share: 0.16 },
  7002: { name: translate('Bandits'), chief: 1102, share: 0.2 },
  7003: { name: translate('Deserters'), chief: 1205, share: 0.25 },
  7004: { name: translate('Raiders'), chief: 1209, share: 0.3 },
  7005: { name: translate('Grave Robbers'), chief: 1313, share: 0.35 },
  7009: { name: translate('Keeper of the Hoard'), chief: 1016, share: 0.45 },
};

interface Run {
  /** Row in front of the party, counted from 1. */
  floor: number;
  /** Column of the party, counted from 1. */
  column: number;
  /** One text per row with a digit for each cell: 1 if the party was there. */
  cells: string[];
  buffs: number[];
  beaten: number;
  opened: number;
  /** Enemies in the row in front that have won against a team, with their remaining health, by column. */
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
  const own = player.slice<Hunt>('treasureHunt', () => ({
    cleared: 0,
    explored: 0,
    power: numberSetting(Setting.MOST_HUNT_POWER),
    next: 0,
    teams: [],
    wounds: {},
    run: null,
  }));
  if (own.power >= numberSetting(Setting.MOST_HUNT_POWER)) return own;
  const { sweeps, next } = recovered(
    own.power,
    own.next,
    now,
    numberSetting(Setting.MOST_HUNT_POWER),
    numberSetting(Setting.SECONDS_PER_HUNT_POWER),
  );
  return Object.assign(own, { power: sweeps, next });
}

const stageRow = (own: Hunt) => row('FB_DRUM', own.cleared + 1);
const cellOf = (stage: number, floor: number, column: number) =>
  cellAt(row('FB_DRUM_MAP', mapRowId(stage, floor)), column);

/** The stage that the player may explore now already opens its goods. */
restrictShop(GameDataConfig.SHOP_TYPE_XB, (context, { fblv }) => {
  const own = treasureHuntOf(context);
  const next = stageRow(own);
  return own.cleared + Number(!!next && next.lv <= attributesOf(context.player)[LEVEL]) >= fblv;
});

// State for the client

function info(context: Context) {
  const own = treasureHuntOf(context);
  const isFull = own.power >= numberSetting(Setting.MOST_HUNT_POWER);
  return {
    sweep: own.cleared,
    power: own.power,
    val: own.explored,
    resetTime: isFull ? 0n : BigInt(Math.floor(own.next - numberSetting(Setting.SECONDS_PER_HUNT_POWER))),
    isInFb: Number(!!own.run),
    maxFid: own.cleared + Number(!!own.run || own.explored > 0),
  };
}

const tell = (context: Context) => context.push('ProtoCampaign_CampaignExplorationInfoReq', info(context));

const mapData = ({ explored }: Hunt, { floor, column, cells, buffs, beaten, opened }: Run) => ({
  floor,
  index: column,
  exinfos: cells,
  val: explored,
  buffs: buffs.join(),
  curinfos: [beaten, opened],
});

function enemy({ lv }: Row<'FB_DRUM'>, floor: number, column: number, { parameter }: Cell) {
  const { chief, share } = BANDS[parameter];
  return { stage: `hunt${lv}-${floor}-${column}`, level: lv, power: Math.round(fairPower(lv) * share), chief };
}

/** Enemy teams in the row in front of the party, by column. */
function enemies(own: Hunt): Record<number, string> {
  const stage = stageRow(own);
  const { run } = own;
  if (!stage || !run) return {};
  const found: Record<number, string> = {};
  for (let column = 1; column <= stage.list; column++) {
    const cell = cellOf(stage.id, run.floor, column);
    if (cell?.kind !== CellKind.ENEMY) continue;
    const units =
      run.enemies[column] ??
      enemyTeam(enemy(stage, run.floor, column, cell)).map(({ heroInfo, armyInfo }) => ({
        id: heroInfo.defId,
        hp: FULL_HEALTH,
        troop: armyInfo?.defId ?? 0,
        troopHp: armyInfo ? FULL_HEALTH : 0,
      }));
    found[column] = unitsText(units);
  }
  return found;
}

const teamInfo = ({ player, now }: Pick<Context, 'player' | 'now'>) => {
  const own = treasureHuntOf({ player, now });
  return {
    teamArr: Array.from({ length: TEAMS }, (_, team) =>
      unitsText(
        (own.teams[team] ?? []).map((id) => {
          const troop = heroesOf(player)[id]?.troop ?? 0;
          const { hp, soldierHp } = own.wounds[id] ?? WELL;
          return { id, hp: id > 0 ? hp : 0, troop, troopHp: troop ? soldierHp : 0 };
        }),
      ),
    ),
  };
};

on('ProtoCampaign_CampaignExplorationInfoReq', (_request, context) => info(context));
on('ProtoCampaign_CampaignExplorationGetTeamReq', (_request, context) => teamInfo(context));
on('ProtoCampaign_CampaignExplorationNpcInfoReq', (_request, context) => ({
  npcInfo: enemies(treasureHuntOf(context)),
}));

// A run

on('ProtoCampaign_CampaignExplorationCreTeamReq', ({ teamArrStr }, context) => {
  const own = treasureHuntOf(context);
  need(!own.run, Text.TEAMS_ARE_HUNTING);
  const wanted = readTeams(teamArrStr);
  const placed = wanted.map((team) => team.filter((uid) => uid > 0));
  const all = placed.flat();
  need(wanted.length === TEAMS && wanted.every(({ length }) => length <= PLACES), Text.NO_TEAM);
  need(all.length && placed.every(({ length }) => length <= MOST_HEROES), Text.NO_TEAM);
  need(new Set(all).size === all.length && all.every((uid) => heroesOf(context.player)[uid]), Text.NO_TEAM);
  own.teams = wanted.map((team) => Array.from({ length: PLACES }, (_, place) => (team[place] > 0 ? team[place] : -1)));
});

/** Opens the map. This request also begins a run. */
on('ProtoCampaign_CampaignExplorationFbReq', (_request, context) => {
  const own = treasureHuntOf(context);
  const stage = stageRow(own);
  need(stage && isOpen(context.player, INSTANCE_XB), Text.NOT_OPEN);
  need(attributesOf(context.player)[LEVEL] >= stage.lv);
  need(
    own.teams.flat().some((uid) => uid > 0),
    Text.NO_TEAM,
  );
  own.run ??= {
    floor: 1,
    column: Math.ceil(stage.list / 2),
    cells: Array.from({ length: stage.row }, () => '0'.repeat(stage.list)),
    buffs: [],
    beaten: 0,
    opened: 0,
    enemies: {},
  };
  return {
    fbData: mapData(own, own.run),
    npcInfo: enemies(own),
    npcDesc: Object.fromEntries(Object.entries(BANDS).map(([id, { name, chief }]) => [id, `${name}|${chief}`])),
  };
});

/** Moves the party into a cell of the row in front and gives what the cell holds. After the last row the run ends. */
function enter(context: Context, own: Hunt, run: Run, column: number) {
  const stage = stageRow(own)!;
  const { kind, parameter } = cellOf(stage.id, run.floor, column)!;
  const digits = run.cells[run.floor - 1];
  run.cells[run.floor - 1] = `${digits.slice(0, column - 1)}1${digits.slice(column)}`;
  own.explored = Math.min(stage.evtcount, own.explored + WORTH[kind]);
  const awards: string[] = [];
  if (kind === CellKind.ENEMY) run.beaten++;
  if (kind === CellKind.BUFF) run.buffs.push(parameter);
  if (kind === CellKind.SHOP) meetMerchant(context);
  if (kind === CellKind.CHEST) {
    run.opened++;
    awards.push(multiplyRewards(stage.rewards, IN_CHEST));
  }
  run.column = column;
  run.floor++;
  run.enemies = {};
  let finish = 0;
  const fbData = mapData(own, run);
  if (run.floor > stage.row) {
    const isExplored = own.explored >= stage.evtcount;
    finish = isExplored ? stage.id : ENDED_SHORT;
    awards.push(isExplored ? stage.firstRewards : multiplyRewards(stage.rewards, AT_THE_END));
    if (isExplored) {
      own.cleared = stage.id;
      own.explored = 0;
    }
    // All heroes recover before the next run.
    own.run = null;
    own.wounds = {};
    fbData.floor = 0;
  }
  give(context, awards.join());
  return { finish, fbData, awards };
}

onWithoutBattle('ProtoCampaign_CampaignExplorationStepRowReq', ({ index }, context) => {
  const own = treasureHuntOf(context);
  const { run } = own;
  need(run && canReach(run.column, index));
  const cell = cellOf(own.cleared + 1, run.floor, index);
  need(cell && cell.kind !== CellKind.ENEMY);
  return enter(context, own, run, index);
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

const unitsOf = (own: Hunt, column: number): HuntUnit[] => readUnits(enemies(own)[column] ?? '');

onBattle(TYPE, {
  isBinding: true,
  open(context, column, params) {
    const { player } = context;
    const own = treasureHuntOf(context);
    const { run } = own;
    const [mapRow, team] = params.split(',').map(Number);
    const stage = stageRow(own);
    need(run && stage && mapRow === mapRowId(stage.id, run.floor) && canReach(run.column, column));
    const cell = cellOf(stage.id, run.floor, column);
    const uids = own.teams[team - 1];
    need(cell?.kind === CellKind.ENEMY && uids?.some((uid) => uid > 0), Text.NO_TEAM);
    teamsOf(player)[TYPE] = uids.join();
    const setup = withWounds(openStage(player, TYPE, column, enemy(stage, run.floor, column, cell)), own.wounds);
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
    const own = treasureHuntOf(context);
    const { run } = own;
    const dropStr = stars ? stake.spoils : '';
    give(context, dropStr);
    // In worlds of older versions, the party could move on during a battle.
    if (!run || Number(params.split(',')[0]) !== mapRowId(stageRow(own)!.id, run.floor)) return { dropStr };
    takeWounds(setup, outcome, own.wounds);
    if (!stars) {
      if (outcome) run.enemies[column] = enemiesLeft(unitsOf(own, column), outcome);
      return;
    }
    const step = enter(context, own, run, column);
    // The client plays this step after the battle. With `spoils` the battle ended without the player, so there is
    // nothing to play.
    if (!context.spoils) context.push('ProtoCampaign_CampaignExplorationStepRowReq', step);
    return { dropStr };
  },
});

on('ProtoCampaign_CampaignExplorationRebornReq', ({ groupId }, context) => {
  const own = treasureHuntOf(context);
  const uids = own.teams[groupId - 1] ?? [];
  need(own.run && uids.some((uid) => own.wounds[uid]));
  useAttempts(context, TYPE);
  for (const uid of uids) delete own.wounds[uid];
  context.push('ProtoCampaign_CampaignExplorationGetTeamReq', teamInfo(context));
});

// Power and sweeps

onPurchase(POWER, (context, count) => {
  treasureHuntOf(context).power += count * row('PURCHASE', POWER)!.time;
  tell(context);
});

on('ProtoCampaign_CampaignExplorationBuyPowerReq', (_request, context) => buyAttempts(context, POWER, 1));

/** Gives the stage's reward once for every point of power. */
function sweep(context: Context, id: number): string[] {
  const own = treasureHuntOf(context);
  const stage = row('FB_DRUM', id);
  need(stage && id <= own.cleared, Text.STAGES_BEFORE_FIRST);
  need(own.power >= stage.swapsteps, Text.NOT_ENOUGH);
  const wasFull = own.power >= numberSetting(Setting.MOST_HUNT_POWER);
  own.power -= stage.swapsteps;
  if (wasFull) own.next = context.now + numberSetting(Setting.SECONDS_PER_HUNT_POWER);
  give(context, multiplyRewards(stage.rewards, stage.swapsteps));
  countChallenge(context, INSTANCE_XB, stage.swapsteps, POWER_SPENT);
  tell(context);
  return Array.from({ length: stage.swapsteps }, () => stage.rewards);
}

on('ProtoCampaign_CampaignExplorationSweepReq', ({ fid }, context) => ({ awards: sweep(context, fid) }));

councilSweeps.set(FBInteriorID.XB, {
  purchase: POWER,
  isShort: (context, [stage]) => treasureHuntOf(context).power < Number(row('FB_DRUM', Number(stage))?.swapsteps),
  sweep: (context, [stage]) => sweep(context, Number(stage)).join(),
});
