import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { countFields, type FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft } from './attempts';
import { buyAttempts } from './attemptSales';
import { onWithoutBattle } from '../battle/leftBattles';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { need, Refusal } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';

// The council of war wins stages again for the player, without battles, in all modes that he has chosen. `sweepMode`
// sweeps a mode by the player's settings for it, and `councilSweeps` has the rules of each mode.

const PRIVILEGE_SECONDS = 30 * DAY;
const SETTINGS_OF_MODE = /^\d+(_\d+){0,3}$/;
const MOST_SWEEPS = 200;

const councilOf = ({ player }: Context) =>
  player.slice('council', () => ({ settings: {} as Record<string, string>, expire: 0 }));

/**
 * The privilege for the council of war is not for sale: the player gets it when the function opens, and again whenever
 * it has expired.
 */
on('ProtoPlayer_PlayerGetInteriorInfoReq', (_request, context) => {
  const council = councilOf(context);
  if (council.expire < context.now && isOpen(context.player, FunctionManageIdx.INTERIOR))
    council.expire = Math.floor(context.now + PRIVILEGE_SECONDS);
  return { interior: { settings: council.settings, expire: BigInt(council.expire) } };
});

on('ProtoPlayer_PlayerSaveInteriorReq', ({ interior }, context) => {
  const settings = interior?.settings ?? {};
  need(Object.entries(settings).every(([id, text]) => row('FB_INTERIOR', Number(id)) && SETTINGS_OF_MODE.test(text)));
  councilOf(context).settings = settings;
});

/** Entries of `crits`: the factor by which luck has multiplied the rewards of a part, or 0. */
const DOUBLED = 2;
const NOT_DOUBLED = 0;

// The request names a team for each sweep, so it is longer than most.
allowLongTexts('ProtoPlayer_PlayerInteriorMopupReq', 2000);
/** `atkInfo` holds the settings of each mode to sweep, such as "stage_count", by its id in `FB_INTERIOR`. */
onWithoutBattle('ProtoPlayer_PlayerInteriorMopupReq', ({ atkInfo }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.INTERIOR) && councilOf(context).expire >= now, Text.PRIVILEGE_IS_OVER);
  const awards = Object.entries(atkInfo).flatMap(([mode, settings]) => {
    const result = sweepMode(context, Number(mode), settings.split('_'));
    return result ? [[mode, result] as const] : [];
  });
  need(awards.length, Text.NOTHING_TO_SWEEP);
  return { awards: Object.fromEntries(awards) };
});

/**
 * Sweeps all parts of a mode, each as often as the player has set in `choice`. `crits` says for each part whether luck
 * has doubled its rewards. Returns null if nothing was swept.
 */
function sweepMode(context: Context, id: FBInteriorID, choice: string[]): { awards: string; crits: number[] } | null {
  if (!councilSweeps.has(id) || !isOpen(context.player, Number(row('FB_INTERIOR', id)?.funId))) return null;
  const crits: number[] = [];
  const rewards = countFields(id).flatMap((field, part) => {
    const count = Math.min(Number(choice[field]) || 0, MOST_SWEEPS);
    const partRewards = sweepPart(context, id, choice, part, count);
    // A lucky player gets the rewards of his sweeps a second time.
    const isLucky = partRewards.length > 0 && Math.random() < numberSetting(Setting.CRITICAL_SWEEPS) / 100;
    if (isLucky) give(context, partRewards.join());
    crits.push(isLucky ? DOUBLED : NOT_DOUBLED);
    return isLucky ? [...partRewards, ...partRewards] : partRewards;
  });
  return rewards.length ? { awards: mergeRewards(rewards), crits } : null;
}

/**
 * Sweeps a part of a mode (wins it again without a battle) `count` times, or until a sweep or a purchase is refused.
 * Returns the rewards of each sweep.
 */
function sweepPart(context: Context, id: FBInteriorID, choice: string[], part: number, count: number): string[] {
  const mode = councilSweeps.get(id)!;
  const { purchase, isShort: hasTooFew = () => attemptsLeft(context, purchase!) <= 0 } = mode;
  // If the sweep is refused, the attempts bought for it are given back.
  const sweepOnce = () =>
    allOrNothing(() => {
      while (purchase && hasTooFew(context, choice)) buyAttempts(context, purchase, 1);
      return mode.sweep(context, choice, part);
    });
  const rewards: string[] = [];
  try {
    while (rewards.length < count) rewards.push(sweepOnce());
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
  return rewards;
}
