/*
 * Renders an HTML form in which a POST changes the start of one plan by hand, then lists the plans
 * with their present state. The plan and the action travel in the address of the pressed button. A
 * change is stored before the runs are computed, so the same response already shows it.
 */
import { HOUR } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { ENDED_BY_HAND, startedByHand } from '../core/byHand';
import { type Run, runningActivities } from './schedule';
import { NO_END } from './planTimes';
import { onPage } from '../core/pages';
import { table } from '../core/tables';

/**
 * `toISOString` prints UTC, so the zone is added beforehand to get server time.
 */
const time = (seconds: number) =>
  new Date((seconds + GameConfig.serverZone * HOUR) * 1000).toISOString().slice(0, 16).replace('T', ' ');
const span = ({ start, end }: Run) => `${time(start)} – ${end === NO_END ? 'no end' : time(end)}`;

/** Page for developers: a list of all activities, with buttons to start and end them. */
onPage('/activities', (server, query, isPost) => {
  const plan = table('ACTIVITY_PLAN').get(query.get('plan') ?? '');
  if (isPost && plan) startedByHand(server)[plan.id] = query.get('do') === 'start' ? server.now : ENDED_BY_HAND;
  // "calendar" also passes the line above, which stores ENDED_BY_HAND for whatever is not "start",
  // so this deletion has to come second.
  if (isPost && plan && query.get('do') === 'calendar') delete startedByHand(server)[plan.id];
  const runs = runningActivities({ server, now: server.now });
  const rows = [...table('ACTIVITY_PLAN').values()].map(({ id, name }) => {
    const run = runs.find(({ plan: { id: planId } }) => planId === id);
    const button = (what: string) => `<button formaction="/activities?plan=${id}&amp;do=${what}">${what}</button>`;
    const state = run ? `${run.start > server.now ? 'announced' : '<b>runs</b>'} ${span(run)}` : '';
    return `<tr><td>${id}<td>${name}<td>${state}<td>${['start', 'end', 'calendar'].map(button).join(' ')}`;
  });
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>Activities</title>
  <style>body { font: 16px sans-serif } td { padding: 4px 14px 4px 0 }</style>
  <form method="post"><table>${rows.join('')}</table></form>
  <p>"calendar" makes an activity follow its plan again. Clients are notified after their next request.</p></html>`;
});
