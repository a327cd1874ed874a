import {
  huntInfo,
  sendInfo,
  mapData,
  teamInfo,
  TREASURE_HUNT,
  ENEMY_TEAMS,
  treasureHuntOf,
  isPowerFull,
  stageRow,
  enemiesInFront,
} from './treasureHuntRun';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { TEAMS } from '../../src/pve/treasureHunt/huntRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { readTeams } from '../../src/pvp/godOfWar/godOfWarRules';
import { useAttempts } from './attempts';
import { buyAttempts, onPurchase } from './attemptSales';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { give, multiplyRewards } from '../player/rewards';
import { existingRow, numberSetting, row } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import './treasureHuntMoves';
import './treasureHuntBattles';

// The treasure hunt: the player sends three teams together through a map of cells, one row after the other
// (`treasureHuntMoves`). When enough of a stage is explored, the next one opens.

const { INSTANCE_XB } = FunctionManageIdx;
const { PURCHASE_ID_XB: POWER_PURCHASE } = GameDataConfig;

/** The goods of a stage are on sale as soon as the player may explore the stage, not only after he has completed it. */
restrictShop(GameDataConfig.SHOP_TYPE_XB, (context, { fblv: stage }) => {
  const hunt = treasureHuntOf(context);
  const current = stageRow(hunt);
  const isCurrentOpen = !!current && current.lv <= attributesOf(context.player)[LEVEL];
  return hunt.cleared + Number(isCurrentOpen) >= stage;
});

// State for the client

on('ProtoCampaign_CampaignExplorationInfoReq', (_request, context) => huntInfo(context));
on('ProtoCampaign_CampaignExplorationGetTeamReq', (_request, context) => teamInfo(context));
on('ProtoCampaign_CampaignExplorationNpcInfoReq', (_request, context) => ({
  npcInfo: enemiesInFront(treasureHuntOf(context)),
}));

// Teams, and the map of a run

/** Written instead of a hero uid when a place in a team is empty. */
const EMPTY_PLACE = -1;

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
  treasureHuntOf(context).power += count * existingRow('PURCHASE', POWER_PURCHASE).time;
  sendInfo(context);
});

on('ProtoCampaign_CampaignExplorationBuyPowerReq', (_request, context) => buyAttempts(context, POWER_PURCHASE, 1));

const POWER_COUNTER = 'power';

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
