import { type BattleOutcome } from '../../src/battle/sim/runBattle';
import type { BattleSetup } from '../../src/battle/sim/types';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { attributesOf, EXPERIENCE, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import type { Player } from '../core/Player';
import { need, Refusal } from '../core/Refusal';
import { experienceFactor, withExperienceFactor } from '../player/rewards';
import { checkedOutcome } from './battleResults';

// How battles of players begin and end. Each type of battle has its own rules, see `BattleKind`. The client shows the
// battle and reports its end, but the server computes the result itself.
//
// The course: a request begins the battle by `open` of its kind. When the client reports the end, `endBattle` settles it
// by the other rules of the kind. If a player has left a battle, `leftBattles` may end it without him.

// Kinds of battles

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

/** A battle that has ended. */
interface FoughtBattle<Stake = unknown> {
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

export const battleKinds = new Map<number, BattleKind<unknown>>();

/** Defines how battles of a type begin and end. */
export function onBattle<Stake>(type: number, kind: BattleKind<Stake>): void {
  if (battleKinds.has(type)) throw new Error(`two features fight battles of type ${type}`);
  battleKinds.set(type, kind as BattleKind<unknown>);
}

// The battle of a player

/** A battle that has begun. */
export interface BegunBattle {
  setup: BattleSetup;
  params: string;
  /** Start of the battle in server seconds. */
  at: number;
  /** Result of `BattleKind.stake`. Missing in battles that older versions have saved. */
  stake?: unknown;
}

type End = Init<Reply<'ProtoCampaign_CampaignBattleCallBackReq'>>;

interface BattleState {
  /** The battle that the player is fighting. */
  now?: BegunBattle;
  /**
   * Result of the last battle that `leftBattles` has ended without the player. His client may still show that battle and
   * report its end later.
   */
  missed?: End;
}

export const noBattle = (): BattleState => ({});

export const battleStateOf = (player: Player): BattleState => player.slice('battle', noBattle);

/** Whether the player is in a battle of this type whose result is not known yet. */
export const isInBattle = (player: Player, type: number): boolean =>
  player.look('battle', noBattle).now?.setup.type === type;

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

// The report has a long text with the result of every fighter.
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
  // `validStr` lists the result of every fighter. A player who has left early reports neither results nor stars.
  const hasLeftEarly = !star && !validStr;
  const outcome = hasLeftEarly ? undefined : checkedOutcome(context.player, battle.setup, star, validStr);
  return endBattle(context, battle, outcome);
});

/** Settles a battle that has ended, see `settleBattle`. The rules of its type must not refuse that. */
export function endBattle(context: Context, battle: BegunBattle, outcome: BattleOutcome | undefined) {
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

const emptyResult = ({ player }: Context, type: number, instId: number) => {
  const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
  return { type, instId, star: 0, params: '', dropStr: '', level, exp };
};

// Victories

const victoryHooks: ((context: Context, type: number) => void)[] = [];

/** Runs `then` after every victory of a player, also if he has left the battle. */
export function onVictory(then: (context: Context, type: number) => void): void {
  victoryHooks.push(then);
}

export function countVictory(context: Context, type: number): void {
  for (const then of victoryHooks) then(context, type);
}
