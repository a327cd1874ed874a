import { createHash } from 'node:crypto';
import { battleRands, npcTeam, type NpcTeam } from '../../src/battle/rules';
import { BattleTemplate } from '../../src/battle/sim/BattleTemplate';
import { useTables } from '../../src/battle/sim/runBattle';
import type { BattleSetup, BattleTables, CampaignHeroAndArmyInfo } from '../../src/battle/sim/types';
import { Text } from '../../src/core/texts';
import type { Player } from '../core/Player';
import { refuse } from '../core/Refusal';
import { readTable } from '../core/tables';
import { teamOf } from '../heroes/teams';
import { fightersOf, playerSide } from './fighters';

// Battles as data: both teams with their values, and the random numbers. From this setup, client and server compute the
// same battle.

/** The tables of the battle engine. Functions that use the engine pass it these tables first (`useTables`). */
export const tables: BattleTables = Object.fromEntries(
  Object.values(BattleTemplate.TABLES).map((file) => [file, readTable(file)]),
);

// Kinds of battles

/**
 * A battle of the player's saved team against the computer's teams of a stage, which come one after another. With
 * `presentsLeaders`, the client first presents their leaders.
 */
export function openStage(
  player: Player,
  type: number,
  instId: number,
  enemies: NpcTeam | NpcTeam[],
  { mapId = 1, presentsLeaders = false } = {},
): BattleSetup {
  useTables(tables);
  const waves = [enemies].flat();
  const teams = waves.map(npcTeam);
  const setup = setUp(player, type, instId, mapId, {
    defInfos: teams.flat(),
    defBaseArr: waves.map(({ chief }) => ({
      playerUid: '0',
      isPlayer: 0,
      icon: chief,
      ...(presentsLeaders && { cardshow: 1 }),
    })),
  });
  // `defInfos` lists the fighters of all waves together: these are the numbers of fighters in each wave.
  setup.groupInfo = { atkGroupNum: [setup.atkInfos.length], defGroupNum: teams.map(({ length }) => length) };
  return setup;
}

/**
 * A battle of any team of the player against a computer team. The server decides it, so the client reports no result.
 */
export function siegeOf(player: Player, team: string, enemy: NpcTeam, type: number, instId = 0): BattleSetup {
  useTables(tables);
  const enemySide = { defInfos: npcTeam(enemy), defBaseArr: [{ playerUid: '0', isPlayer: 0 }] };
  return setUp(player, type, instId, 1, enemySide, fightersOf(player, team));
}

/**
 * A battle between any two teams of two players. `team` and `rivalTeam` list the heroes' uids, as `fightersOf` reads
 * them.
 */
export function duelOf(
  player: Player,
  team: string,
  rival: Player,
  rivalTeam: string,
  type: number,
  instId = 0,
): BattleSetup {
  useTables(tables);
  const enemySide = {
    defInfos: fightersOf(rival, rivalTeam),
    defBaseArr: [playerSide(rival)],
  };
  const mapId = 1;
  return setUp(player, type, instId, mapId, enemySide, fightersOf(player, team));
}

/** A battle against another player's saved team. `defence` is the battle type for which that team is saved. */
export function duelAgainst(player: Player, rival: Player, type: number, instId = 0, defence = type): BattleSetup {
  return duelOf(player, teamOf(player, type), rival, teamOf(rival, defence), type, instId);
}

/** Battle type 0: clients fight by the rules of the tutorial. */
const TUTORIAL = 0;

/**
 * A battle between two invented teams, which brings the player neither rewards nor wounds. The same two stages always
 * give the same battle.
 */
export function sampleBattle(
  attackers: Partial<NpcTeam> & Pick<NpcTeam, 'stage'>,
  defenders: typeof attackers,
  type = TUTORIAL,
  instId = 0,
): BattleSetup {
  useTables(tables);
  const teamOfStage = (team: typeof attackers) => npcTeam({ level: 20, power: 40_000, ...team });
  const computerSide = [{ playerUid: '0', isPlayer: 0 }];
  const seed = `${attackers.stage}-${defenders.stage}`;
  return {
    type,
    instId,
    rands: battleRands(seed),
    atkInfos: teamOfStage(attackers),
    defInfos: teamOfStage(defenders),
    mapId: 1,
    atkBaseArr: computerSide,
    defBaseArr: computerSide,
    mask: seed,
    battleStr: '',
    limitif: 0,
    oriPlayer: '0',
  };
}

// The common part

type Side = Pick<BattleSetup, 'defInfos' | 'defBaseArr'>;

/**
 * Everything that client and server need to compute the same battle: the player's team as the attackers, the enemy side
 * and the random numbers. `instId` is the stage, and `mapId` the landscape in which the teams fight.
 */
function setUp(
  player: Player,
  type: number,
  instId: number,
  mapId: number,
  enemySide: Side,
  atkInfos = fightersOf(player, teamOf(player, type)),
): BattleSetup {
  if (!atkInfos.length) refuse(Text.NO_TEAM);
  // The computer's team deals no additional damage for having more power than the player's.
  const limitsPowerBonus = !enemySide.defBaseArr[0].isPlayer;
  const seed = `${player.uid}-${type}-${instId}-${newToken()}`;
  return {
    type,
    instId,
    rands: battleRands(seed),
    atkInfos,
    mapId,
    ...enemySide,
    atkBaseArr: [playerSide(player)],
    mask: seed,
    // No result yet: the client computes it.
    battleStr: '',
    limitif: Number(limitsPowerBonus),
    oriPlayer: String(player.uid),
  };
}

/**
 * Every random number of a battle comes from this token. It is hashed from a random value, so that clients can predict
 * neither this battle nor the next one.
 */
const newToken = () => createHash('sha256').update(`${Date.now()} ${Math.random()}`).digest('hex').slice(0, 16);

// Enemies of a stage

/** The team of an enemy. The same stage always has the same team. */
export function enemyTeam(enemy: NpcTeam): CampaignHeroAndArmyInfo[] {
  useTables(tables);
  return npcTeam(enemy);
}

const heroIdsByStage = new Map<string, number[]>();

/** Ids of the heroes in the team of an enemy. */
export function enemiesOf(enemy: NpcTeam): number[] {
  let heroIds = heroIdsByStage.get(enemy.stage);
  if (!heroIds) heroIdsByStage.set(enemy.stage, (heroIds = enemyTeam(enemy).map(({ heroInfo }) => heroInfo.defId)));
  return heroIds;
}
