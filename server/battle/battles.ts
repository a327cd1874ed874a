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
import { BattleType } from '../../src/core/BattleType';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { attributesOf, EXPERIENCE, LEVEL, PROSPERITY, TERRITORY } from '../player/attributes';
import { lordUnits, teamSkills } from '../player/bonuses';
import { allOrNothing } from '../core/atOnce';
import { reportError } from '../core/complain';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { type Handler, on, onRequest, onPlayerOnline } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import {
  battleSkills,
  commonProps,
  heroAttributes,
  heroesOf,
  troopsOf,
  troopUid,
  troopValues,
  type Hero,
  worthOf,
} from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need, Refusal, refuse } from '../core/Refusal';
import { readTable, row } from '../core/tables';
import { gainOf, together, withGain } from '../player/rewards';
import { MailKind, sendMail } from '../social/mails';
import { teamOf } from '../heroes/teams';
import { troopSkills } from '../troops/troops';
import { translate } from '../core/translation';

const tables: BattleTables = Object.fromEntries(
  Object.values(BattleTemplate.TABLES).map((file) => [file, readTable(file)]),
);

/** A battle that has begun. */
interface Begun {
  setup: BattleSetup;
  params: string;
  /** Server seconds. */
  at: number;
  /** What its kind has fixed then. Older worlds have kept battles without it. */
  stake?: unknown;
}

/** A battle at its end. */
export interface Fought<Stake = unknown> {
  instId: number;
  params: string;
  setup: BattleSetup;
  /** None are a defeat. */
  stars: number;
  /** Nothing when the player has left early. */
  outcome?: BattleOutcome;
  stake: Stake;
  /** The day on which it began is not over yet. */
  isOfToday: boolean;
}

type End = Init<Reply<'ProtoCampaign_CampaignBattleCallBackReq'>>;

interface Field {
  /** The battle that the player fights now. */
  now?: Begun;
  /** The last one that ended without him. His page may still show it, and report it later. */
  missed?: End;
}

const noBattle = (): Field => ({});
const fieldOf = (player: Player): Field => player.slice('battle', noBattle);
/** Whether he fights one of that type, whose end is not known yet. */
export const isInBattle = (player: Player, type: number): boolean =>
  player.look('battle', noBattle).now?.setup.type === type;

/** Soldiers take a share of what their hero has, and add what they are themselves. */
function soldiers(player: Player, hero: Hero, props: Record<string, number>): HeroBattleInfo | undefined {
  const troop = troopsOf(player)[hero.troop];
  if (!troop) return undefined;
  const { atk, def, maxhp } = troopValues(player, troop);
  const hp = Math.round(props.maxhp * 0.4) + maxhp;
  const own = {
    ...props,
    atk: Math.round(props.atk * 0.4) + atk,
    def: Math.round(props.def * 0.6) + def,
    maxhp: hp,
    hp,
    atkspd: 700,
  };
  return {
    heroUid: String(troopUid(player, hero.troop)),
    defId: hero.troop,
    lv: troop.level,
    star: troop.star,
    props: own,
    power: own.atk * 10 + own.def * 5 + hp,
    skill: Object.fromEntries(troopSkills(troop).map((id) => [id, 1])),
  };
}

const playerTeam = (player: Player, type: number) => fielded(player, teamOf(player, type));

/** The heroes of a team text with their soldiers. */
function fielded(player: Player, team: string): CampaignHeroAndArmyInfo[] {
  const all = heroesOf(player);
  const common = commonProps(player);
  return team
    .split(',')
    .map(Number)
    .flatMap((uid, place) => {
      const hero = all[uid];
      if (!hero) return [];
      const props = heroAttributes(hero, player, common);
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
        power: worthOf(props),
      };
      const armyInfo = soldiers(player, hero, props);
      return [{ pos: place + 1, heroInfo, ...(armyInfo ? { armyInfo } : {}) }];
    });
}

/** What the lord himself brings into battle. */
function lordSide(player: Player): CampaignBatBaseInfo {
  const skills = teamSkills(player);
  const baseMap = lordUnits(player);
  if (Object.keys(skills).length) baseMap[BattleConfig.UNIT_TYPE_EQUIP] = { idStr: '0', skills };
  const zhanguLv = baseMap[BattleConfig.UNIT_TYPE_ZHANGU]?.intMap?.lv;
  const { [PROSPERITY]: boomLv, [TERRITORY]: homeLv } = attributesOf(player);
  return { playerUid: String(player.uid), isPlayer: 1, boomLv, homeLv, baseMap, ...(zhanguLv && { zhanguLv }) };
}

type Side = Pick<BattleSetup, 'defInfos' | 'defBaseArr'>;

/** All chance of a battle comes from it, so nobody may work it out before he begins, nor from it what chance brings next. */
const newToken = () => createHash('sha256').update(`${Date.now()} ${Math.random()}`).digest('hex').slice(0, 16);

function setUp(
  player: Player,
  type: number,
  instId: number,
  mapId: number,
  against: Side,
  atkInfos = playerTeam(player, type),
): BattleSetup {
  if (!atkInfos.length) refuse(Text.NO_TEAM);
  const mask = `${player.uid}-${type}-${instId}-${newToken()}`;
  return {
    type,
    instId,
    rands: battleRands(mask),
    atkInfos,
    mapId,
    ...against,
    atkBaseArr: [lordSide(player)],
    mask,
    battleStr: '',
    limitif: Number(!against.defBaseArr[0].isPlayer),
    oriPlayer: String(player.uid),
  };
}

/** A battle of the player's saved team against the teams of the stage, one after another. `introduced`: their chiefs step forward first. */
export function openStage(
  player: Player,
  type: number,
  instId: number,
  enemies: NpcTeam | NpcTeam[],
  mapId = 1,
  introduced = false,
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
      ...(introduced && { cardshow: 1 }),
    })),
  });
  setup.groupInfo = { atkGroupNum: [setup.atkInfos.length], defGroupNum: teams.map(({ length }) => length) };
  return setup;
}

/** Those who will stand there: the same stage always meets the same team. */
export function enemyTeam(enemy: NpcTeam): CampaignHeroAndArmyInfo[] {
  useTables(tables);
  return npcTeam(enemy);
}

const faces = new Map<string, number[]>();

export function enemiesOf(enemy: NpcTeam): number[] {
  let heroIds = faces.get(enemy.stage);
  if (!heroIds) faces.set(enemy.stage, (heroIds = enemyTeam(enemy).map(({ heroInfo }) => heroInfo.defId)));
  return heroIds;
}

/** A fight of any team of the player against a team of the game's own, which nobody reports. */
export function siegeOf(player: Player, team: string, enemy: NpcTeam, type: number, instId = 0): BattleSetup {
  useTables(tables);
  const against = { defInfos: npcTeam(enemy), defBaseArr: [{ playerUid: '0', isPlayer: 0 }] };
  return setUp(player, type, instId, 1, against, fielded(player, team));
}

/** A fight between any two teams of two players. */
export function duelOf(
  player: Player,
  team: string,
  rival: Player,
  rivalTeam: string,
  type: number,
  instId = 0,
): BattleSetup {
  useTables(tables);
  const against = {
    defInfos: fielded(rival, rivalTeam),
    defBaseArr: [lordSide(rival)],
  };
  return setUp(player, type, instId, 1, against, fielded(player, team));
}

/** A fight with another player's team, `defence` being the type of which that is. */
export function duelAgainst(player: Player, rival: Player, type: number, instId = 0, defence = type): BattleSetup {
  return duelOf(player, teamOf(player, type), rival, teamOf(rival, defence), type, instId);
}

/** How a battle ends that the server decides itself. Whoever is shown it may set a record in it. */
export function simulateBattle(setup: BattleSetup, viewer?: Player): BattleOutcome {
  const outcome = runBattle(setup, tables);
  if (viewer) keepRecord(viewer, outcome);
  return outcome;
}

/** The most damage that a player's heroes have done together in one battle. */
export const jointStrikes = (player: Player): { best: number } => player.slice('jointStrikes', () => ({ best: 0 }));

function keepRecord(player: Player, { assist }: BattleOutcome): void {
  const record = jointStrikes(player);
  record.best = Math.max(record.best, assist);
}

interface BattleKind<Stake> {
  /** Refuses whoever may not fight it. */
  open(context: Context, instId: number, params: string): BattleSetup;
  /** What it is about, such as an event or a legion: plain data, kept with the battle, whatever becomes of them meanwhile. */
  stake?(context: Context, instId: number, params: string): Stake;
  /** Takes an attempt of the day, unless that is over: for a victory, and where it `isBinding` also for a defeat. */
  useAttempt?(context: Context, fought: Fought<Stake>): void;
  /**
   * Books its end on the stake. It may ask what is still there, but not refuse. `dropStr` is what the winner is shown: whoever
   * settles it also gives it. A mode may tell its own number instead of the player's level. A victory that
   * `isForNothing` counts nowhere.
   */
  end?(
    context: Context,
    fought: Fought<Stake>,
  ): { dropStr?: string; params?: string; level?: number; isForNothing?: boolean } | void;
  /** Something is at stake: it also counts when the player never reports its end. */
  isBinding?: boolean;
}
const kinds = new Map<number, BattleKind<unknown>>();

/** How battles of a type begin and what comes of them. */
export function onBattle<Stake>(type: number, kind: BattleKind<Stake>): void {
  if (kinds.has(type)) throw new Error(`two features fight battles of type ${type}`);
  kinds.set(type, kind as BattleKind<unknown>);
}

const winners: ((context: Context, type: number) => void)[] = [];

/** Runs for each battle that a player has won, also without being there. */
export function onVictory(then: (context: Context, type: number) => void): void {
  winners.push(then);
}

export function countVictory(context: Context, type: number): void {
  for (const then of winners) then(context, type);
}

on('ProtoCampaign_CampaignBatValidReq', ({ type, instId, params }, context) => {
  const kind = kinds.get(type);
  need(kind);
  const setup = kind.open(context, instId, params);
  if (kind.end) {
    const now: Begun = { setup, params, at: context.now, stake: kind.stake?.(context, instId, params) };
    Object.assign(fieldOf(context.player), { now, missed: undefined });
  }
  return setup;
});

// What became of each fighter.
allowLongTexts('ProtoCampaign_CampaignBattleCallBackReq', 5000);
on('ProtoCampaign_CampaignBattleCallBackReq', ({ type, instId, star, validStr }, context) => {
  const field = fieldOf(context.player);
  const { now: battle, missed } = field;
  if (missed?.type === type && missed.instId === instId) {
    delete field.missed;
    // What it has brought lies in his letter.
    return { ...missed, dropStr: '' };
  }
  if (!battle || battle.setup.type !== type || battle.setup.instId !== instId) return endOf(context, type, instId);
  delete field.now;
  // Nobody has anything to report who leaves early.
  return settle(context, battle, star || validStr ? judge(context.player, battle.setup, star, validStr) : undefined);
});

const endOf = ({ player }: Context, type: number, instId: number) => {
  const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
  return { type, instId, star: 0, params: '', dropStr: '', level, exp };
};

function settle(context: Context, battle: Begun, outcome: BattleOutcome | undefined) {
  const { setup, params, at } = battle;
  const { type, instId = 0 } = setup;
  const kind = kinds.get(type)!;
  const gain = gainOf(context);
  const stars = outcome?.star ?? 0;
  try {
    const stake = battle.stake ?? kind.stake?.(context, instId, params);
    const isOfToday = gameDay(at) === gameDay(context.now);
    const fought: Fought = { instId, params, setup, stars, outcome, stake, isOfToday };
    if (isOfToday && (stars || kind.isBinding)) kind.useAttempt?.(context, fought);
    const { dropStr = '', isForNothing, ...own } = kind.end!(context, fought) ?? {};
    if (stars && !isForNothing) countVictory(context, type);
    return { ...endOf(context, type, instId), star: stars, dropStr: withGain(dropStr, gain), ...own };
  } catch (error) {
    // Nobody may refuse what has been fought.
    throw error instanceof Refusal
      ? new Error(`the end of a battle of type ${type} is refused`, { cause: error })
      : error;
  }
}

/** Whoever leaves a battle in which something is at stake finds its end, and by mail what it has brought. */
function endWithout({ server, player, before }: Context): void {
  const battle = player.look('battle', noBattle).now as Begun | undefined;
  if (!battle || !kinds.get(battle.setup.type)?.isBinding) return;
  const context = new Context(server, player);
  context.spoils = [];
  try {
    allOrNothing(() => {
      const field = fieldOf(player);
      delete field.now;
      field.missed = settle(context, battle, simulateBattle(battle.setup, player));
      const { title, win } = row('FORMATION', battle.setup.type)!;
      // Some battles always end with stars.
      const won = field.missed.star
        ? translate('Your team fought on without you and won.')
        : translate('Your team fought on without you and lost.');
      sendMail(server, player, {
        kind: MailKind.SYSTEM,
        title: title.replace(/ ?\{.*/, '') || translate('The battle of your team'),
        text: win ? translate('Your team fought on without you to the end.') : won,
        rewards: together(context.spoils!),
        sender: translate('Your captains'),
      });
    });
  } catch (error) {
    server.report(error);
  }
  before.push(...context.before);
}

onRequest('ProtoCampaign_CampaignBatValidReq', endWithout);
onPlayerOnline(endWithout);

/**
 * Answers what takes a player on without a battle, such as a sweep. Whoever asks for it has left the battle that he was in: else he could
 * report its end afterwards, and would be paid twice for the same.
 */
export function onWithoutBattle<N extends RequestName>(name: N, handler: Handler<N>): void {
  onRequest(name, (context) => {
    endWithout(context);
    if (context.player.look('battle', noBattle).now) delete fieldOf(context.player).now;
  });
  on(name, handler);
}

onBattle(BattleType.COMBAT_TYPE_QIECUO, {
  open({ server, player }, _instId, params) {
    const rival = server.playerByUid(Number(params));
    need(rival && rival !== player);
    return duelAgainst(player, rival, BattleType.COMBAT_TYPE_QIECUO);
  },
});

/** What this engine finds counts, whatever the client says. */
function judge(player: Player, setup: BattleSetup, star: number, validStr: string): BattleOutcome {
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

/** A battle between made-up teams, in which nobody has anything to win or to lose; the same names give the same teams. */
export function sampleBattle(
  attackers: Partial<NpcTeam> & Pick<NpcTeam, 'stage'>,
  defenders: typeof attackers,
  type = 0,
  instId = 0,
): BattleSetup {
  useTables(tables);
  const team = (one: typeof attackers) => npcTeam({ level: 20, power: 40_000, ...one });
  const side = [{ playerUid: '0', isPlayer: 0 }];
  const mask = `${attackers.stage}-${defenders.stage}`;
  return {
    type,
    instId,
    rands: battleRands(mask),
    atkInfos: team(attackers),
    defInfos: team(defenders),
    mapId: 1,
    atkBaseArr: side,
    defBaseArr: side,
    mask,
    battleStr: '',
    limitif: 0,
    oriPlayer: '0',
  };
}
