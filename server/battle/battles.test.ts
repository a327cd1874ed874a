/*
 * Tests what becomes of a battle when something happens between its start and its reported end:
 * the day changes, the activity closes, the server restarts or another request deals with the
 * stage. `inBattle` splits a battle into these two requests, so that a test can change the clock
 * or the player's state in between. Two further tests look directly at the setup that `openStage`
 * builds. The modules imported without names are loaded for their effects alone.
 */
import { expect, it, vi } from 'vitest';
import { GOLD } from '../player/attributes';
import { BattleType } from '../../src/core/BattleType';
import type { RequestName } from '../../src/proto/Proto';
import { SYSTEM_STAGE } from '../../src/events/escortRules';
import { PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { Context } from '../core/Context';
import { nextDay } from '../core/daily';
import { refuse } from '../core/Refusal';
import { table } from '../core/tables';
import { type Run, runningActivities } from '../activities/schedule';
import { raidsLeft } from '../field/escortTrade';
import '../contests/demonArmy';
import '../field/escorts';
import '../modes/endlessTrial';
import '../modes/eliteStages';
import '../modes/heroChallenge';
import '../modes/heroTrials';
import '../modes/provingGround';
import '../modes/westernCampaign';
import '../recruit/heroCall';
import '../recruit/heroCallBattles';
import './leftBattles';
import '../recruit/recruitWheel';
import { attemptsLeft } from '../modes/attempts';
import { endlessTrialOf } from '../modes/endlessTrial';
import { heroTrialsOf } from '../modes/heroTrials';
import { mailboxOf } from '../social/mailbox';
import { deedCountsOf, Deed } from '../tasks/deeds';
import '../tasks/tasks';
import { fighter } from '../testing/fighter';
import { onBattle } from './battles';
import { openStage } from './battleSetup';

type Lord = ReturnType<typeof fighter>;

/** Begins a battle and returns a function that reports its end as a client does. */
function inBattle(lord: Lord, type: number, instId: number, params = '') {
  const { refused, reply } = lord.ask('ProtoCampaign_CampaignBatValidReq', { type, instId, params });
  expect(refused).toBeUndefined();
  // The stage comes from the reply, not from the request. The report claims 3 stars in every test,
  // so a reply with fewer shows that the server did not accept the claim.
  const end = { type, instId: reply.instId, star: 3, validStr: 'x' };
  return () => lord.ask('ProtoCampaign_CampaignBattleCallBackReq', end).reply;
}

/** Starts an activity and returns its run. */
function hold({ player, server }: Lord, plan: number): Run {
  startedByHand(server)[plan] = server.now;
  // The run can be found only once the start is noted. If the plan does not run, this is
  // undefined, and tests that read `run.end` fail there.
  return runningActivities(new Context(server, player)).find((one) => one.plan.id === plan)!;
}

/**
 * Skips the first mail, which does not come from a battle.
 */
const letters = ({ player, server }: Lord) => mailboxOf(player, server.now).mails.slice(1);

// Each case gives a name, a battle type, a stage and a step that prepares the player. Stage 0 lets
// the test work out the number where the type needs one.
it.each<[string, BattleType, number, (lord: Lord) => void]>([
  ['proving ground', BattleType.COMBAT_TYPE_FB_JDZY, 0, () => {}],
  ['western campaign', BattleType.COMBAT_TYPE_ZSXY, 10101, () => {}],
  ['elite trial', BattleType.COMBAT_TYPE_WJ_ELITE, 1, ({ player }) => (endlessTrialOf(player).high = 500)],
  ['trial won before', BattleType.COMBAT_TYPE_FB_YXSL, 101, ({ player }) => (heroTrialsOf(player).stars[101] = 1)],
  ['demon army', BattleType.COMBAT_TYPE_DEMON_ARMY, 0, () => {}],
  ['smugglers', BattleType.COMBAT_TYPE_ESCORT2, SYSTEM_STAGE, () => {}],
])(
  '%s: a battle that ends on the next day is rewarded and uses up no attempt of that day',
  (_name, type, id, prepare) => {
    const lord = fighter();
    const { ask, player, server } = lord;
    prepare(lord);
    const left = () =>
      type === BattleType.COMBAT_TYPE_ESCORT2
        ? raidsLeft(player, server.now)
        : attemptsLeft(new Context(server, player), type);
    // The battle begins 30 before the change of day. Adding 60 later puts the report 30 after it.
    server.now = nextDay(server.now) - 30;
    const { chaptersInfo } = ask('ProtoCampaign_CampaignClassicInstanceInfoReq').reply;
    // In the proving ground the stage follows from the open chapter: chapter 3 gives 100 * 3 + 1 =
    // 301. For the demon army it stays 0.
    const instId =
      id || (type === BattleType.COMBAT_TYPE_FB_JDZY && 100 * chaptersInfo.find((one) => one.open)!.id + 1) || 0;
    // Read before the battle, when no attempt is used. If the report were charged to the new day,
    // the later count would be lower.
    const fresh = left();
    const report = inBattle(lord, type, instId);
    server.now += 60;
    expect(report()).toMatchObject({ dropStr: expect.stringContaining('3:') });
    expect(left()).toBe(fresh);
  },
);

/** Saves and loads the player's state, as a restart of the server does. */
const restart = ({ player }: Lord) => {
  // The round trip through JSON loses functions and undefined values, so a battle can end
  // afterwards only if its state is plain data. It also replaces the slices, so references taken
  // earlier no longer point to the player's state.
  for (const [name, slice] of Object.entries(player.record.slices))
    player.record.slices[name] = JSON.parse(JSON.stringify(slice));
};

it.each([
  ['call of heroes', PlanId.CALL_OF_HEROES, BattleType.COMBAT_TYPE_HERO_RECRUIT, 1],
  ['ladder of heroes', PlanId.HERO_CHALLENGE, BattleType.COMBAT_TYPE_SJTZ, 101],
])(
  '%s: a battle that ends after the activity and after a restart of the server is rewarded',
  (_name, plan, type, stage) => {
    const lord = fighter();
    const run = hold(lord, plan);
    const report = inBattle(lord, type, stage, String(run.activityId));
    restart(lord);
    // The run is over by now, so the reward cannot depend on finding it among the running
    // activities.
    lord.server.now = run.end + 1;
    expect(report()).toMatchObject({ star: 3, dropStr: expect.stringContaining('3:') });
  },
);

it('a victory that is rewarded by mail counts once for tasks', () => {
  const lord = fighter();
  const run = hold(lord, PlanId.CALL_OF_HEROES);
  const report = inBattle(lord, BattleType.COMBAT_TYPE_HERO_RECRUIT, 1);
  lord.server.now = run.end + 1;
  // The activity is over, so a new battle is refused. The request still ends the first battle, whose rewards are
  // mailed.
  expect(lord.fight(BattleType.COMBAT_TYPE_HERO_RECRUIT, 1)).toBe('closed');
  expect(letters(lord)).toMatchObject([
    { text: expect.stringContaining('won'), rewards: expect.stringContaining('3:') },
  ]);
  // The victory still shows its stars, but `dropStr` is empty because the rewards have already
  // gone out by mail.
  expect(report()).toMatchObject({ star: 3, dropStr: '' });
  expect(deedCountsOf(lord.player)[Deed.BATTLE_WON]).toBe(1);
});

it('a battle whose end is refused is reported as an error and can be settled later', () => {
  const TYPE = BattleType.COMBAT_TYPE_TIMED;
  // `end` reads this at each report, so the same battle can fail first and succeed later.
  let isBroken = true;
  onBattle(TYPE, {
    open: ({ player }) => openStage(player, TYPE, 1, { stage: 'one', level: 1, power: 1 }),
    stake: () => ({ dropStr: `3:${GOLD}:5` }),
    end: (_context, { stake }) => (isBroken ? refuse() : stake),
  });
  const report = inBattle(fighter(), TYPE, 1);
  expect(report).toThrow('refused');
  isBroken = false;
  // The second report succeeds only if the failed one has left the battle and its stake in place.
  expect(report()).toMatchObject({ star: 3, dropStr: `3:${GOLD}:5` });
});

it('heroes and soldiers of both sides have every attribute that buffs can raise', () => {
  const { player } = fighter();
  const { atkInfos, defInfos } = openStage(player, BattleType.COMBAT_TYPE_TIMED, 1, {
    stage: 'one',
    level: 1,
    power: 1e5,
  });
  const raised = [...table('BUFF').values()].filter(({ addfunc }) => addfunc === 'propchange').map(({ key }) => key);
  // Without this check, an empty list of names would let the loop below pass without testing
  // anything.
  expect(raised).toContain('bdmg');
  for (const { heroInfo, armyInfo } of [...atkInfos, ...defInfos])
    for (const info of [heroInfo, armyInfo!])
      expect(raised.filter((name) => info.props![name] === undefined)).toEqual([]);
  expect(defInfos[0].heroInfo.props).toMatchObject({ bdmg: 0, debdmg: 0, critdmg: 0 });
});

it('battles that begin at the same moment have different random numbers', () => {
  const { player } = fighter();
  // With the clock fixed, player, type and stage are the same in both seeds, and only
  // `Math.random` in `newToken` can make them differ.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(1);
  const [one, other] = [1, 2].map(() =>
    openStage(player, PlanId.CALL_OF_HEROES, 1, { stage: 'any', level: 1, power: 1000 }),
  );
  // Restored before the check, so that a failure does not leave the clock fixed for later tests.
  clock.mockRestore();
  expect(one.rands).not.toEqual(other.rands);
});

it('a battle that an older version has saved without its stake can still end', () => {
  const lord = fighter();
  hold(lord, PlanId.CALL_OF_HEROES);
  const report = inBattle(lord, BattleType.COMBAT_TYPE_HERO_RECRUIT, 1);
  // Removes the stake from the running battle, so its end has to manage without one.
  delete lord.player.slice('battle', () => ({ now: { stake: {} as object | undefined } })).now.stake;
  expect(report()).toMatchObject({ star: 3, dropStr: expect.stringContaining('3:') });
});

it.each<[string, BattleType, number, (lord: Lord) => void, RequestName, object]>([
  [
    'skipped',
    BattleType.COMBAT_TYPE_FB_WJSL,
    1,
    ({ player }) => (endlessTrialOf(player).power = 1e9),
    'ProtoCampaign_CampaignEndlessSkipPassReq',
    {},
  ],
  [
    'swept with the last attempt',
    BattleType.COMBAT_TYPE_FB_YXSL,
    101,
    ({ player }) => (heroTrialsOf(player).stars[101] = 3),
    'ProtoCampaign_CampaignHeroTrialsMopupReq',
    { instId: 101 },
  ],
])('a stage that is %s during its battle is not won a second time', (_how, type, instId, prepare, name, request) => {
  const lord = fighter();
  prepare(lord);
  const report = inBattle(lord, type, instId);
  // The other request has to succeed, otherwise the stage would not have been dealt with during
  // the battle.
  expect(lord.ask(name, request).refused).toBeUndefined();
  // Sent in both cases, and its reply is not checked. A reset of the endless trial must not let
  // the old battle count again.
  lord.ask('ProtoCampaign_CampaignEndlessResetReq');
  expect(report()).toMatchObject({ star: 0, dropStr: '' });
});
