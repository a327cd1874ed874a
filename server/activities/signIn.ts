import { Text } from '../../src/core/texts';
import { DAYS_PER_CYCLE, ONCE_ONLY_ITEM, SecondClaim } from '../../src/activity/signRules';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { onPaid } from '../shop/payments';
import { Deed, deedsToday } from '../tasks/deeds';
import { addOwed, renewWith, type PlayerNow } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import type { Player } from '../core/Player';
import { existingRow, row, table } from '../core/tables';
import { translate } from '../core/translation';

// The daily sign-in. Each sign-in has a reward, which a payment on the same day brings once more.

interface Signs {
  /** How often the player has signed in. */
  days: number;
  /** Game day of the last sign-in. */
  last: number;
  /** The last reward box that the player has claimed, as the number of sign-ins that it requires. */
  box: number;
  again: SecondClaim;
}

/** The player's sign-ins. Also mails the reward that he could have claimed a second time on an earlier day. */
function signInOf({ player, now }: PlayerNow): Signs {
  const signIn = player.slice<Signs>('signIn', () => ({ days: 0, last: 0, box: 0, again: 0 }));
  const hasMissedSecondClaim = signIn.again === SecondClaim.NOW && signIn.last < gameDay(now);
  if (hasMissedSecondClaim) mailSecondReward(player, signIn);
  return signIn;
}
renewWith('signIn', signInOf);

/** Mails the reward of the last sign-in once more, unless a second claim would not have brought it either. */
function mailSecondReward(player: Player, signIn: Signs): void {
  signIn.again = SecondClaim.DONE;
  const reward = rewardOf(signIn.days);
  const mailTitle = translate('Daily Sign-in');
  if (!isOnceOnly(reward)) addOwed({ player }, { [mailTitle]: [reward] });
}

const isSigned = (context: Context) => signInOf(context).last >= gameDay(context.now);

/** Reward of a sign-in. After the last row of the table, its last seven rows are repeated. */
function rewardOf(day: number): string {
  const dayOfCycle = (day - 1) % DAYS_PER_CYCLE;
  const firstDayOfCycle = day - dayOfCycle;
  const firstDayOfLastCycle = table('SIGN_DAY').size - DAYS_PER_CYCLE + 1;
  return existingRow('SIGN_DAY', Math.min(firstDayOfCycle, firstDayOfLastCycle) + dayOfCycle).rewards;
}

const isOnceOnly = (reward: string) => Number(row('ITEM', reward.split(':')[1])?.type) === ONCE_ONLY_ITEM;

const info = (context: Context) => {
  const { days, box, again } = signInOf(context);
  const isSignedToday = isSigned(context);
  return {
    whetherSignIn: isSignedToday ? 1 : 0,
    addUpSignInCount: days,
    rewardId: box,
    rechargeState: isSignedToday ? again : SecondClaim.AFTER_RECHARGE,
  };
};

on('ProtoWorldBoss_SignInInfoReq', (_request, context) => info(context));

/** Signs the player in. On a day on which he pays money, he can claim the same reward a second time. */
on('ProtoWorldBoss_SignInReq', (_request, context) => {
  const signIn = signInOf(context);
  if (isSigned(context)) {
    need(signIn.again === SecondClaim.NOW && !isOnceOnly(rewardOf(signIn.days)), Text.CLAIMED);
    signIn.again = SecondClaim.DONE;
  } else {
    signIn.days++;
    signIn.last = gameDay(context.now);
    signIn.again = deedsToday(context, Deed.PAID) ? SecondClaim.NOW : SecondClaim.AFTER_RECHARGE;
  }
  give(context, rewardOf(signIn.days));
  return { addUpSignInCount: signIn.days, rechargeState: signIn.again };
});

/** Opens the next box for a number of sign-ins. */
on('ProtoWorldBoss_SignInAddRewardReq', (_request, context) => {
  const signIn = signInOf(context);
  const box = [...table('SIGN_BOX').values()].find(({ times }) => times > signIn.box);
  need(box && box.times <= signIn.days, Text.NOT_REACHED);
  signIn.box = box.times;
  give(context, box.rewards);
  return { rewardId: signIn.box };
});

/** A payment allows the player to claim today's reward a second time. */
onPaid((context) => {
  const signIn = signInOf(context);
  if (!isSigned(context) || signIn.again !== SecondClaim.AFTER_RECHARGE) return;
  signIn.again = SecondClaim.NOW;
  context.push('ProtoWorldBoss_SignInInfoReq', info(context));
});
