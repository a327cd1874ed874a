import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { countFields, type FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, buyAttempts } from './attempts';
import { onWithoutBattle } from '../battle/battles';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { need, Refusal } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';

const CRITICAL = 2;
const PRIVILEGE_SECONDS = 30 * DAY;
const SETTING = /^\d+(_\d+){0,3}$/;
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
  need(Object.entries(settings).every(([id, text]) => row('FB_INTERIOR', Number(id)) && SETTING.test(text)));
  councilOf(context).settings = settings;
});

/**
 * Sweeps a part of a mode (wins it again without a battle) `count` times, or until a sweep or a purchase is refused.
 * Returns the rewards of each sweep.
 */
function sweepPart(context: Context, id: FBInteriorID, choice: string[], part: number, count: number): string[] {
  const mode = councilSweeps.get(id)!;
  const { purchase } = mode;
  const isShort = mode.isShort ?? (() => attemptsLeft(context, purchase!) <= 0);
  const drops: string[] = [];
  try {
    while (drops.length < count) {
      const drop = allOrNothing(() => {
        while (purchase && isShort(context, choice)) buyAttempts(context, purchase, 1);
        return mode.sweep(context, choice, part);
      });
      drops.push(drop);
    }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
  return drops;
}

// The request names a team for each sweep, so it is longer than most.
allowLongTexts('ProtoPlayer_PlayerInteriorMopupReq', 2000);
onWithoutBattle('ProtoPlayer_PlayerInteriorMopupReq', ({ atkInfo }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.INTERIOR) && councilOf(context).expire >= now, Text.PRIVILEGE_IS_OVER);
  const awards = Object.entries(atkInfo).flatMap(([key, text]) => {
    const id: FBInteriorID = Number(key);
    const choice = text.split('_');
    if (!councilSweeps.has(id) || !isOpen(player, Number(row('FB_INTERIOR', id)?.funId))) return [];
    const crits: number[] = [];
    const drops = countFields(id).flatMap((field, part) => {
      const count = Math.min(Number(choice[field]) || 0, MOST_SWEEPS);
      const rewards = sweepPart(context, id, choice, part, count);
      const isCritical = rewards.length > 0 && Math.random() < numberSetting(Setting.CRITICAL_SWEEPS) / 100;
      crits.push(isCritical ? CRITICAL : 0);
      if (!isCritical) return rewards;
      give(context, rewards.join());
      return [...rewards, ...rewards];
    });
    return drops.length ? [[key, { awards: mergeRewards(drops), crits }] as const] : [];
  });
  need(awards.length, Text.NOTHING_TO_SWEEP);
  return { awards: Object.fromEntries(awards) };
});
