import { type BattleOutcome } from '../../src/battle/sim/runBattle';
import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import type { Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { attributesOf, EXPERIENCE, LEVEL } from '../player/attributes';
import { allOrNothing } from '../core/atOnce';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { type Handler, on, onRequest, onPlayerOnline } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import type { Player } from '../core/Player';
import { need, Refusal } from '../core/Refusal';
import { row } from '../core/tables';
import { experienceFactor, mergeRewards, withExperienceFactor } from '../player/rewards';
import { MailKind, sendMail } from '../social/mails';
import { translate } from '../core/translation';
import { checkedOutcome, simulateBattle, duelAgainst } from './battleSetup';

// How battles of players begin and end. Each type of battle has its own rules, see `BattleKind`. The client shows the
// battle and reports its end, but the server computes the result itself. If a player leaves a battle that also counts
// without him, he gets the result and the rewards by mail.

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

const emptyResult = ({ player }: Context, type: number, instId: number) => {
  const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
  return { type, instId, star: 0, params: '', dropStr: '', level, exp };
};

/**
 * Settles a battle by the rules of its type: uses up an attempt, gives the rewards, and returns what the result window
 * shows. `outcome` is undefined if the player has left early, which counts as a defeat.
 */
function settleBattle(
  context: Context,
  { setup, params, at: begunAt, stake }: BegunBattle,
  outcome: BattleOutcome | undefined,
) {
  const { type, instId = 0 } = setup;
  const rules = battleKinds.get(type)!;
  // `give` multiplies experience by this factor. A reward can change the factor, because it depends on the level.
  const factorBeforeRewards = experienceFactor(context);
  const stars = outcome?.star ?? 0;
  const isVictory = stars > 0;
  const isOfToday = gameDay(begunAt) === gameDay(context.now);
  // Battles that began in an older version have no saved stake.
  const savedStake = stake ?? rules.stake?.(context, instId, params);
  const fought = { instId, params, setup, stars, outcome, stake: savedStake, isOfToday };
  // A defeat uses up one of the day's attempts only if the battle also counts when the player leaves it.
  if (isOfToday && (isVictory || rules.isBinding)) rules.useAttempt?.(context, fought);
  const { dropStr: rewards = '', isUncounted, ...specialResult } = rules.end!(context, fought) ?? {};
  if (isVictory && !isUncounted) countVictory(context, type);
  const shownRewards = withExperienceFactor(rewards, factorBeforeRewards);
  return { ...emptyResult(context, type, instId), star: stars, dropStr: shownRewards, ...specialResult };
}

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

/** Computes the result of a battle that the player has left, and mails it to him with the rewards. */
function finishAndMail(context: Context, battle: BegunBattle): void {
  const { server, player } = context;
  const rewards: string[] = [];
  // `give` now collects the rewards here, for the mail.
  context.rewardsForMail = rewards;

  const state = battleStateOf(player);
  delete state.now;
  const result = endBattle(context, battle, simulateBattle(battle.setup, player));

  const { title, win: isBossBattle } = row('FORMATION', result.type)!;
  const textOfResult = result.star
    ? translate('Your team fought on without you and won.')
    : translate('Your team fought on without you and lost.');
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    title: withoutPlaceholders(title) || translate('The battle of your team'),
    // Battles against a boss are about the damage, and have no victory or defeat.
    text: isBossBattle ? translate('Your team fought on without you to the end.') : textOfResult,
    rewards: mergeRewards(rewards),
    sender: translate('Your captains'),
  });

  // If the client still shows this battle, it will report the end and get this result.
  state.missed = result;
}

/**
 * If the player has left a battle that also counts without him, computes its result and mails him the rewards. Called
 * when he begins another battle or comes online again.
 */
function endInAbsence(requestContext: Context): void {
  const { server, player } = requestContext;
  const battle = player.look('battle', noBattle).now as BegunBattle | undefined;
  if (!battle || !battleKinds.get(battle.setup.type)?.isBinding) return;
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

/** The beginning of a battle's title. In the battle, names and numbers take the place of "{s1}" and what follows. */
const withoutPlaceholders = (title: string) => title.replace(/ ?\{.*/, '');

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
