import { createHash } from 'node:crypto';
import { battleRands, checkReport, npcTeam, type NpcTeam } from '../../src/battle/rules';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { BattleTemplate } from '../../src/battle/sim/BattleTemplate';
import { type BattleOutcome, runBattle, useTables } from '../../src/battle/sim/runBattle';
import type {
  BattleSetup,
  BattleTables,
  CampaignBatBaseInfo,
  CampaignHeroAndArmyInfo,
  HeroBattleInfo,
} from '../../src/battle/sim/types';
import { Text } from '../../src/core/texts';
import { attributesOf, PROSPERITY, TERRITORY } from '../player/attributes';
import { lordUnits, teamSkills } from '../player/bonuses';
import { reportError } from '../core/complain';
import { heroesOf, troopsOf, troopUid, type Hero } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { refuse } from '../core/Refusal';
import { readTable } from '../core/tables';
import { teamOf } from '../heroes/teams';
import { troopSkills } from '../troops/troops';
import { troopValues, commonProps, heroAttributes } from '../heroes/heroAttributes';
import { powerOfValues } from '../heroes/heroPower';
import { battleSkills } from '../heroes/heroSkills';

// Battles as data: both teams with their values, and the random numbers. From this setup, client and server compute the
// same battle.

const tables: BattleTables = Object.fromEntries(
  Object.values(BattleTemplate.TABLES).map((file) => [file, readTable(file)]),
);

/** Shares of a hero's attributes that his soldiers get in addition to those of their troop type. */
const SOLDIERS_SHARE = { atk: 0.4, def: 0.6, maxhp: 0.4 };
const ATTACK_SPEED_OF_SOLDIERS = 700;

/**
 * The soldiers who fight beside a hero, as battle data. They add a share of his attributes (`heroProps`) to those of
 * their troop type, so a better hero also has better soldiers. Undefined if the hero has no troop.
 */
function soldiersOf(player: Player, hero: Hero, heroProps: Record<string, number>): HeroBattleInfo | undefined {
  const troop = troopsOf(player)[hero.troop];
  if (!troop) return undefined;

  const { atk, def, maxhp } = troopValues(player, troop);
  const hp = Math.round(heroProps.maxhp * SOLDIERS_SHARE.maxhp) + maxhp;
  const soldierProps = {
    ...heroProps,
    atk: Math.round(heroProps.atk * SOLDIERS_SHARE.atk) + atk,
    def: Math.round(heroProps.def * SOLDIERS_SHARE.def) + def,
    maxhp: hp,
    hp,
    atkspd: ATTACK_SPEED_OF_SOLDIERS,
  };

  return {
    heroUid: String(troopUid(player, hero.troop)),
    defId: hero.troop,
    lv: troop.level,
    star: troop.star,
    props: soldierProps,
    // The same factors as in `powerOfValues`.
    power: soldierProps.atk * 10 + soldierProps.def * 5 + hp,
    skill: Object.fromEntries(troopSkills(troop).map((id) => [id, 1])),
  };
}

/**
 * The heroes of a team and their soldiers, as battle data. `team` lists the heroes' uids by their position on the
 * battlefield, with -1 for an empty one: "12,-1,7".
 */
function fightersOf(player: Player, team: string): CampaignHeroAndArmyInfo[] {
  const heroes = heroesOf(player);
  const commonBonuses = commonProps(player);
  return team
    .split(',')
    .map(Number)
    .flatMap((uid, index) => {
      const hero = heroes[uid];
      if (!hero) return [];

      const props = heroAttributes(hero, player, commonBonuses);
      // He begins the battle with full health.
      props.hp = props.maxhp;
      const heroInfo = {
        heroUid: String(uid),
        defId: hero.id,
        lv: hero.level,
        star: hero.star,
        rank: hero.rank,
        talent: hero.talents,
        qua: hero.quality,
        skill: Object.fromEntries(battleSkills(player, hero).map(({ id, level }) => [id, level])),
        props,
        power: powerOfValues(props),
      };

      const armyInfo = soldiersOf(player, hero, props);
      return [{ pos: index + 1, heroInfo, ...(armyInfo ? { armyInfo } : {}) }];
    });
}

/** What the player himself adds to his side, such as skills of his equipment and his territory level. */
function playerSide(player: Player): CampaignBatBaseInfo {
  const skills = teamSkills(player);
  const baseMap = lordUnits(player);
  if (Object.keys(skills).length) baseMap[BattleConfig.UNIT_TYPE_EQUIP] = { idStr: '0', skills };
  const zhanguLv = baseMap[BattleConfig.UNIT_TYPE_ZHANGU]?.intMap?.lv;
  const { [PROSPERITY]: boomLv, [TERRITORY]: homeLv } = attributesOf(player);
  return { playerUid: String(player.uid), isPlayer: 1, boomLv, homeLv, baseMap, ...(zhanguLv && { zhanguLv }) };
}

type Side = Pick<BattleSetup, 'defInfos' | 'defBaseArr'>;

/**
 * Every random number of a battle comes from this token. It is hashed from a random value, so that clients can predict
 * neither this battle nor the next one.
 */
const newToken = () => createHash('sha256').update(`${Date.now()} ${Math.random()}`).digest('hex').slice(0, 16);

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

/** The team of an enemy. The same stage always has the same team. */
export function enemyTeam(enemy: NpcTeam): CampaignHeroAndArmyInfo[] {
  useTables(tables);
  return npcTeam(enemy);
}

const heroIdsByStage = new Map<string, number[]>();

export function enemiesOf(enemy: NpcTeam): number[] {
  let heroIds = heroIdsByStage.get(enemy.stage);
  if (!heroIds) heroIdsByStage.set(enemy.stage, (heroIds = enemyTeam(enemy).map(({ heroInfo }) => heroInfo.defId)));
  return heroIds;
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
  return setUp(player, type, instId, 1, enemySide, fightersOf(player, team));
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

/** Highest damage that the player's heroes have done together in one battle. */
export const jointStrikes = (player: Player): { best: number } => player.slice('jointStrikes', () => ({ best: 0 }));

function keepRecord(player: Player, { assist }: BattleOutcome): void {
  const record = jointStrikes(player);
  record.best = Math.max(record.best, assist);
}

/**
 * Computes the result of a battle that the server decides. If a `viewer` watches the battle, it can raise his record
 * `jointStrikes`.
 */
export function simulateBattle(setup: BattleSetup, viewer?: Player): BattleOutcome {
  const outcome = runBattle(setup, tables);
  if (viewer) keepRecord(viewer, outcome);
  return outcome;
}

/**
 * Computes the result of a battle whose end a client reports. Only this result counts, since a client could report
 * anything. A different report is logged.
 */
export function checkedOutcome(player: Player, setup: BattleSetup, star: number, validStr: string): BattleOutcome {
  const { accepted, outcome } = checkReport(setup, tables, star, validStr);
  if (!accepted)
    reportError(
      'Battles end otherwise than clients report, such as',
      `${setup.mask}: ${star} stars reported, ${outcome.star} found`,
      console.warn,
    );
  keepRecord(player, outcome);
  return outcome;
}
