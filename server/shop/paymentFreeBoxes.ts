import { Text } from '../../src/core/texts';
import { runningActivities } from '../activities/schedule';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { give } from '../player/rewards';
import { EVERY_DAY_PANELS } from './paymentDays';

// The page of the activity with daily payments also offers a box each day that needs no payment.

const FREE_BOX = '3:10002:3000,3:20077:1';

/** The boxes that the player has claimed today. Key: "freebox_" and the id of the activity's plan. */
function freeBoxes({ player, now }: Context): Record<string, number> {
  const claimed = player.slice('freeBoxes', () => ({ day: 0, states: {} as Record<string, number> }));
  const today = gameDay(now);
  if (claimed.day < today) {
    claimed.day = today;
    claimed.states = {};
  }
  return claimed.states;
}

renewWhenChanged('ProtoPlayer_PlayerFreeBoxInfoReq', eachDay);
on('ProtoPlayer_PlayerFreeBoxInfoReq', (_request, context) => ({ states: freeBoxes(context) }));

/** Gives a box that the page of the activity with daily payments offers once a day, without a payment. */
on('ProtoPlayer_PlayerGetFreeBoxReq', ({ planId }, context) => {
  const states = freeBoxes(context);
  const key = `freebox_${planId}`;
  const run = runningActivities(context).find(({ plan }) => plan.id === planId);
  const hasBox = !!run && EVERY_DAY_PANELS.includes(run.define.panelid);
  const hasBegun = !!run && context.now >= run.start;
  need(hasBox && hasBegun && !states[key], Text.CLAIMED);
  states[key] = 1;
  give(context, FREE_BOX);
  return { states, rewards: FREE_BOX };
});
