/*
 * Keeps a one-hour trial of the glory privilege for each player and shortens building and research
 * times while it runs. Both times go through shortened, which asks info for the state, and info
 * works that out from the single stored end time.
 */
import { Shortened, shortenedTime } from '../../src/activity/privilegeRules';
import { Setting } from '../../src/core/settings';
import type { Context } from '../Context';
import { on } from '../handlers';
import { need } from '../Refusal';
import { setting } from '../tables';

const TRIAL = 3600;
const NONE = 0;
const RUNS = 1;
const OVER = 3;

/** The card itself has to be paid for; everyone may try the glory privilege once. */
const trial = ({ player }: Context) => player.slice('privilege', () => ({ until: 0 }));

function info(context: Context) {
  // An until of 0 means never begun; with 7200 the trial still runs at 7199 and is over at 7200.
  const { until } = trial(context);
  const runs = context.now < until;
  return { freeState: runs ? RUNS : until ? OVER : NONE, invalidTime: runs ? Math.floor(until) : 0 };
}

function shortened(context: Context, seconds: number, which: Shortened): number {
  return info(context).freeState === RUNS ? shortenedTime(seconds, setting(Setting.TIME_CUTS), which) : seconds;
}

export const buildingTime = (context: Context, seconds: number) => shortened(context, seconds, Shortened.BUILDING);
export const researchTime = (context: Context, seconds: number) => shortened(context, seconds, Shortened.RESEARCH);

on('ProtoActivity_ActivityPrivilegeInfoReq', (_request, context) => info(context));

on('ProtoActivity_ActivityFreeGloryPrivilegeReq', (_request, context) => {
  const state = trial(context);
  // until is never cleared, so a finished trial blocks a second one too.
  need(!state.until);
  state.until = context.now + TRIAL;
  context.push('ProtoActivity_ActivityPrivilegeInfoReq', info(context));
});
