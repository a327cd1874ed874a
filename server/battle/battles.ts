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
import type { GameServer } from '../core/GameServer';
import { gameDay } from '../core/daily';
import { type Handler, on, onRequest, onPlayerOnline } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { heroesOf, troopsOf, troopUid, type Hero } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need, Refusal, refuse } from '../core/Refusal';
import { readTable, row } from '../core/tables';
import { experienceFactor, mergeRewards, withExperienceFactor } from '../player/rewards';
import { MailKind, sendMail } from '../social/mails';
import { teamOf } from '../heroes/teams';
import { troopSkills } from '../troops/troops';
import { translate } from '../core/translation';
import { troopValues, commonProps, heroAttributes, powerOfValues } from '../heroes/heroAttributes';
import { battleSkills } from '../heroes/heroSkills';

const tables: BattleTables = Object.fromEntries(
  Object.values(BattleTemplate.TABLES).map((file) => [file, readTable(file)]),
);

/** A battle that has begun. */
interface BegunBattle {
  setup: BattleSetup;
  params: string;
  /** Start of the battle in server seconds. */
  at: number;
  /** Result of `BattleKind.stake`. Missing in battles that older versions have saved. */
  stake?: unknown;
}

/** A battle that has ended. */
export interface FoughtBattle<Stake = unknown> {
  instId: number;
  params: string;
  setup: BattleSetup;
  /** Number of stars that the player has won; 0 is a defeat. */
  stars: number;
  /** Missing if the player has left the battle early. */
  outcome?: BattleOutcome;
  stake: Stake;
  /** Whether the battle began on the present game day. */
  isOfToday: boolean;
}

type End = Init<Reply<'ProtoCampaign_CampaignBattleCallBackReq'>>;

interface BattleState {
  /** The battle that the player is fighting. */
  now?: BegunBattle;
  /**
   * Result of the last battle that ended without the player. His client may still show that battle and report its end
   * later.
   */
  missed?: End;
}

const noBattle = (): BattleState => ({});
const battleStateOf = (player: Player): BattleState => player.slice('battle', noBattle);
/** Whether the player is in a battle of this type whose result is not known yet. */
export const isInBattle = (player: Player, type: number): boolean =>
  player.look('battle', noBattle).now?.setup.type === type;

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

const playerTeam = (player: Player, type: number) => fightersOf(player, teamOf(player, type));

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
      const heroInfo = heroFighter(player, uid, hero, commonBonuses);
      const armyInfo = soldiersOf(player, hero, heroInfo.props);
      return [{ pos: index + 1, heroInfo, ...(armyInfo ? { armyInfo } : {}) }];
    });
}

/** A hero with full health, as battle data. `commonBonuses` are those that all heroes of the player have. */
function heroFighter(player: Player, uid: number, hero: Hero, commonBonuses: ReturnType<typeof commonProps>) {
  const props = heroAttributes(hero, player, commonBonuses);
  props.hp = props.maxhp;
  return {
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
  atkInfos = playerTeam(player, type),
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

/**
 * Computes the result of a battle that the server decides. If a `viewer` watches the battle, it can raise his record
 * `jointStrikes`.
 */
export function simulateBattle(setup: BattleSetup, viewer?: Player): BattleOutcome {
  const outcome = runBattle(setup, tables);
  if (viewer) keepRecord(viewer, outcome);
  return outcome;
}

/** Highest damage that the player's heroes have done together in one battle. */
export const jointStrikes = (player: Player): { best: number } => player.slice('jointStrikes', () => ({ best: 0 }));

function keepRecord(player: Player, { assist }: BattleOutcome): void {
  const record = jointStrikes(player);
  record.best = Math.max(record.best, assist);
}

interface BattleKind<Stake> {
  /** Sets up the battle. Refuses players who may not fight it. */
  open(context: Context, instId: number, params: string): BattleSetup;
  /**
   * Data that the end of the battle needs, such as the id of an activity. Saved with the battle, since the activity may
   * end before the battle does.
   */
  stake?(context: Context, instId: number, params: string): Stake;
  /**
   * Uses up an attempt after a victory, and after a defeat if the battle `isBinding`. Not called if a new day has begun
   * since the start of the battle.
   */
  useAttempt?(context: Context, fought: FoughtBattle<Stake>): void;
  /**
   * Gives the rewards and returns what the client shows: the reward text `dropStr`, and `level` in place of the
   * player's level. Must never refuse. A victory that `isUncounted` counts for no task.
   */
  end?(
    context: Context,
    fought: FoughtBattle<Stake>,
  ): { dropStr?: string; params?: string; level?: number; isUncounted?: boolean } | void;
  /** The battle also counts if the player never reports its end: the server then computes the result. */
  isBinding?: boolean;
}
const battleKinds = new Map<number, BattleKind<unknown>>();

/** Defines how battles of a type begin and end. */
export function onBattle<Stake>(type: number, kind: BattleKind<Stake>): void {
  if (battleKinds.has(type)) throw new Error(`two features fight battles of type ${type}`);
  battleKinds.set(type, kind as BattleKind<unknown>);
}

const victoryHooks: ((context: Context, type: number) => void)[] = [];

/** Runs `then` after every victory of a player, also if he has left the battle. */
export function onVictory(then: (context: Context, type: number) => void): void {
  victoryHooks.push(then);
}

export function countVictory(context: Context, type: number): void {
  for (const then of victoryHooks) then(context, type);
}

on('ProtoCampaign_CampaignBatValidReq', ({ type, instId, params }, context) => {
  const kind = battleKinds.get(type);
  need(kind);
  const setup = kind.open(context, instId, params);
  if (kind.end) {
    const now: BegunBattle = { setup, params, at: context.now, stake: kind.stake?.(context, instId, params) };
    Object.assign(battleStateOf(context.player), { now, missed: undefined });
  }
  return setup;
});

// The report lists the result of every fighter.
allowLongTexts('ProtoCampaign_CampaignBattleCallBackReq', 5000);
on('ProtoCampaign_CampaignBattleCallBackReq', ({ type, instId, star, validStr }, context) => {
  const state = battleStateOf(context.player);
  const { now: battle, missed } = state;
  if (missed?.type === type && missed.instId === instId) {
    delete state.missed;
    // The rewards were sent by mail.
    return { ...missed, dropStr: '' };
  }
  if (!battle || battle.setup.type !== type || battle.setup.instId !== instId)
    return emptyResult(context, type, instId);
  delete state.now;
  // A report without stars and without `validStr` comes from a player who has left early.
  return endBattle(
    context,
    battle,
    star || validStr ? checkedOutcome(context.player, battle.setup, star, validStr) : undefined,
  );
});

const emptyResult = ({ player }: Context, type: number, instId: number) => {
  const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
  return { type, instId, star: 0, params: '', dropStr: '', level, exp };
};

/** Settles a battle that has ended, see `settleBattle`. The rules of its type must not refuse that. */
function endBattle(context: Context, battle: BegunBattle, outcome: BattleOutcome | undefined) {
  try {
    return settleBattle(context, battle, outcome);
  } catch (error) {
    // A battle that was fought must be settled, so a refusal here is an error of the server.
    throw error instanceof Refusal
      ? new Error(`the end of a battle of type ${battle.setup.type} is refused`, { cause: error })
      : error;
  }
}

/**
 * Settles a battle by the rules of its type: uses up an attempt, gives the rewards, and returns what the result window
 * shows. `outcome` is undefined if the player has left early, which counts as a defeat.
 */
function settleBattle(context: Context, battle: BegunBattle, outcome: BattleOutcome | undefined) {
  const { type, instId = 0 } = battle.setup;
  const rules = battleKinds.get(type)!;
  // `give` multiplies experience by this factor. A reward can change the factor, because it depends on the level.
  const factorBeforeRewards = experienceFactor(context);
  const fought = foughtBattle(context, rules, battle, outcome);
  if (usesAttempt(rules, fought)) rules.useAttempt?.(context, fought);
  const { dropStr: rewards = '', isUncounted, ...specialResult } = rules.end!(context, fought) ?? {};
  const isVictory = fought.stars > 0;
  if (isVictory && !isUncounted) countVictory(context, type);
  const shownRewards = withExperienceFactor(rewards, factorBeforeRewards);
  const usualResult = { ...emptyResult(context, type, instId), star: fought.stars, dropStr: shownRewards };
  return { ...usualResult, ...specialResult };
}

/**
 * Whether a battle uses up one of the attempts that the player has each day. A defeat does so only if the battle also
 * counts when the player leaves it (`isBinding`).
 */
const usesAttempt = ({ isBinding }: BattleKind<unknown>, { isOfToday, stars }: FoughtBattle) =>
  isOfToday && (stars > 0 || isBinding);

/**
 * A battle that has just ended, as the rules of its type (`kind`) need it. `stake` is what the player fights for, as
 * these rules saved it when the battle began.
 */
function foughtBattle(
  context: Context,
  kind: BattleKind<unknown>,
  { setup, params, at: begunAt, stake }: BegunBattle,
  outcome: BattleOutcome | undefined,
): FoughtBattle {
  const { instId = 0 } = setup;
  return {
    instId,
    params,
    setup,
    stars: outcome?.star ?? 0,
    outcome,
    // Battles that began in an older version have no saved stake.
    stake: stake ?? kind.stake?.(context, instId, params),
    isOfToday: gameDay(begunAt) === gameDay(context.now),
  };
}

/** The battle that the player has left although it also counts without him. */
function leftBindingBattle(player: Player): BegunBattle | undefined {
  const battle = player.look('battle', noBattle).now as BegunBattle | undefined;
  return battle && battleKinds.get(battle.setup.type)?.isBinding ? battle : undefined;
}

/**
 * If the player has left a battle that also counts without him, computes its result and mails him the rewards. Called
 * when he begins another battle or comes online again.
 */
function endInAbsence(requestContext: Context): void {
  const { server, player } = requestContext;
  const battle = leftBindingBattle(player);
  if (!battle) return;
  // The rewards of this battle are mailed, so it needs a context of its own.
  const battleContext = new Context(server, player);
  try {
    allOrNothing(() => finishAndMail(battleContext, battle));
  } catch (error) {
    // The player's request has nothing to do with the old battle, so it continues.
    server.report(error);
  }
  // The client receives the battle's changes together with the reply to the present request.
  requestContext.pushesBeforeReply.push(...battleContext.pushesBeforeReply);
}

/** Computes the result of a battle that the player has left, and mails it to him with the rewards. */
function finishAndMail(context: Context, battle: BegunBattle): void {
  const { server, player } = context;
  const rewards: string[] = [];
  // `give` now collects the rewards here, for the mail.
  context.rewardsForMail = rewards;
  const state = battleStateOf(player);
  delete state.now;
  const result = endBattle(context, battle, simulateBattle(battle.setup, player));
  mailResult(server, player, result, rewards);
  // If the client still shows this battle, it will report the end and get this result.
  state.missed = result;
}

/** Mails the player the result and the rewards of a battle that ended without him. */
function mailResult(server: GameServer, player: Player, { type, star }: End, rewards: string[]): void {
  // Battles against a boss are about the damage, and have no victory or defeat.
  const { title, win: isBossBattle } = row('FORMATION', type!)!;
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    title: withoutPlaceholders(title) || translate('The battle of your team'),
    text: isBossBattle ? translate('Your team fought on without you to the end.') : victoryText(!!star),
    rewards: mergeRewards(rewards),
    sender: translate('Your captains'),
  });
}

/** The beginning of a battle's title. In the battle, names and numbers take the place of "{s1}" and what follows. */
const withoutPlaceholders = (title: string) => title.replace(/ ?\{.*/, '');

const victoryText = (isVictory: boolean) =>
  isVictory
    ? translate('Your team fought on without you and won.')
    : translate('Your team fought on without you and lost.');

onRequest('ProtoCampaign_CampaignBatValidReq', endInAbsence);
onPlayerOnline(endInAbsence);

/**
 * Registers the handler of a request that brings progress without a battle, such as a sweep (winning a beaten stage
 * again). The player's present battle ends first: otherwise he could report its end later and be paid twice.
 */
export function onWithoutBattle<N extends RequestName>(name: N, handler: Handler<N>): void {
  onRequest(name, (context) => {
    endInAbsence(context);
    if (context.player.look('battle', noBattle).now) delete battleStateOf(context.player).now;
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

/**
 * Computes the result of a battle whose end a client reports. Only this result counts, since a client could report
 * anything. A different report is logged.
 */
function checkedOutcome(player: Player, setup: BattleSetup, star: number, validStr: string): BattleOutcome {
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
