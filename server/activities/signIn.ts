import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { onPaid } from '../shop/payments';
import { Deed, deedsToday } from '../tasks/deeds';
import { addOwed, renewWith, type PlayerNow } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, table } from '../core/tables';
import { translate } from '../core/translation';

const CYCLE = 7;
const ONCE_ONLY = 15;
/** Whether the reward of the day can be taken again. */
enum Again {
  AFTER_RECHARGE,
  OPEN,
  DONE,
}

interface Signs {
  days: number;
  /** The game day on which he signed last. */
  last: number;
  /** What the last taken box asked for. */
  box: number;
  again: Again;
}

function signs({ player, now }: PlayerNow): Signs {
  const own = player.slice<Signs>('signIn', () => ({ days: 0, last: 0, box: 0, again: 0 }));
  if (own.again === Again.OPEN && own.last < gameDay(now)) {
    own.again = Again.DONE;
    const reward = rewardOf(own.days);
    if (!isOnceOnly(reward)) addOwed({ player }, { [translate('Daily Sign-in')]: [reward] });
  }
  return own;
}
renewWith('signIn', signs);

const isSigned = (context: Context) => signs(context).last >= gameDay(context.now);

/** The reward of a day; once the table has run out, its last days come again. */
function rewardOf(day: number): string {
  const rows = table('SIGN_DAY').size;
  const first = Math.min(Math.floor((day - 1) / CYCLE) * CYCLE + 1, rows - CYCLE + 1);
  return row('SIGN_DAY', first + ((day - 1) % CYCLE))!.rewards;
}

const isOnceOnly = (reward: string) => Number(row('ITEM', reward.split(':')[1])?.type) === ONCE_ONLY;

const info = (context: Context) => {
  const { days, box, again } = signs(context);
  const signed = isSigned(context);
  return {
    whetherSignIn: signed ? 1 : 0,
    addUpSignInCount: days,
    rewardId: box,
    rechargeState: signed ? again : Again.AFTER_RECHARGE,
  };
};

on('ProtoWorldBoss_SignInInfoReq', (_request, context) => info(context));

on('ProtoWorldBoss_SignInReq', (_request, context) => {
  const own = signs(context);
  if (isSigned(context)) {
    need(own.again === Again.OPEN && !isOnceOnly(rewardOf(own.days)), Text.CLAIMED);
    own.again = Again.DONE;
  } else {
    own.days++;
    own.last = gameDay(context.now);
    own.again = deedsToday(context, Deed.PAID) ? Again.OPEN : Again.AFTER_RECHARGE;
  }
  give(context, rewardOf(own.days));
  return { addUpSignInCount: own.days, rechargeState: own.again };
});

on('ProtoWorldBoss_SignInAddRewardReq', (_request, context) => {
  const own = signs(context);
  const box = [...table('SIGN_BOX').values()].find(({ times }) => times > own.box);
  need(box && box.times <= own.days, Text.NOT_REACHED);
  own.box = box.times;
  give(context, box.rewards);
  return { rewardId: own.box };
});

onPaid((context) => {
  const own = signs(context);
  if (!isSigned(context) || own.again !== Again.AFTER_RECHARGE) return;
  own.again = Again.OPEN;
  context.push('ProtoWorldBoss_SignInInfoReq', info(context));
});
