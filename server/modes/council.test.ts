/*
 * Checks how the council of war sweeps several modes with one order, what it buys on the way and
 * what it refuses. The imports without names matter: modes such as breaking the ranks enter
 * themselves in `councilSweeps` when they are loaded. An order maps the id of a mode to its
 * settings, joined by underscores. `info` has to come before an order, because that request grants
 * the privilege.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft } from './attempts';
import { attributesOf, GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import './breakingRanks';
import './endlessTrial';
import './eliteStages';
import './expedition';
import './heroTrials';
import './interior';
import './provingGround';
import './treasureHunt';
import { treasureHuntOf } from './treasureHuntRun';
import '../profile/vipRequests';
import { fighter } from '../testing/fighter';

const { SCDB, BZLL, SSMJ, YXYZ, JDZY, XB } = FBInteriorID;
const { COMBAT_TYPE_FB_YXSL: TRIALS } = BattleType;
/** Id of the energy for treasure hunts in the table `PURCHASE`. */
const ENERGY = 1181;

describe('the council of war', () => {
  let lord: ReturnType<typeof fighter>;
  const info = () => lord.ask('ProtoPlayer_PlayerGetInteriorInfoReq').reply.interior;
  const order = (atkInfo: Record<number, string>) => lord.ask('ProtoPlayer_PlayerInteriorMopupReq', { atkInfo });
  const left = () => attemptsLeft(new Context(lord.server, lord.player), TRIALS);

  beforeEach(() => {
    lord = fighter();
    // With this random value no sweep is critical, so no rewards are doubled.
    vi.spyOn(Math, 'random').mockReturnValue(0.99);
  });

  it('grants the privilege for a month, and again when it has run out', () => {
    expect(order({ [BZLL]: '1' }).refused).toBe(true);
    const { expire } = info();
    lord.server.now += 31 * DAY;
    // The privilege has run out by now, and an order does not renew it. The `info` request below
    // does, with a later end.
    expect(order({ [BZLL]: '1' }).refused).toBe(true);
    expect(info().expire > expire).toBe(true);
    expect(order({ [BZLL]: '1' }).refused).toBeUndefined();
  });

  it('saves the orders of the player', () => {
    const settings = { [SCDB]: '101_2_0_1', [BZLL]: '0' };
    lord.ask('ProtoPlayer_PlayerSaveInteriorReq', { interior: { settings } });
    expect(info().settings).toEqual(settings);
    // Refused are a mode id that the council does not know and a stage that is not a number.
    for (const bad of [{ 99: '0' }, { [SCDB]: 'x' }])
      expect(lord.ask('ProtoPlayer_PlayerSaveInteriorReq', { interior: { settings: bad } }).refused).toBe(true);
  });

  it('sweeps each mode as often as possible and buys missing attempts', () => {
    info();
    attributesOf(lord.player)[GOLD] = 1000;
    expect(lord.fight(TRIALS, 101)).toBe(3);
    // Three victories leave the climb at `now` 4 and `high` 3, so the council has to reset it
    // before it can sweep.
    for (const stage of [1, 2, 3]) lord.fight(BattleType.COMBAT_TYPE_FB_WJSL, stage);
    for (const stage of [0, 1, 2]) lord.fight(BattleType.COMBAT_TYPE_FB_YXYZ, stage);
    const attempts = left();
    // One sweep more than there are attempts forces exactly one purchase. The awards are listed by
    // ascending id, as JavaScript orders integer keys, so their order says nothing about the order
    // of the sweeps.
    const { awards } = order({
      [SCDB]: `101_${attempts + 1}_0_0`,
      [BZLL]: '2',
      [SSMJ]: '1_0',
      [YXYZ]: '1',
      [JDZY]: '101_1',
    }).reply;
    // The proving ground is missing: the player has won no stage there.
    expect(Object.keys(awards).map(Number)).toEqual([YXYZ, SSMJ, SCDB, BZLL]);
    expect(lord.ask('ProtoCampaign_CampaignGetBuyCountReq').reply.buyCount[TRIALS]).toBe(1);
    expect(left()).toBe(0);
    // An order is refused when nothing in it can be swept. If at least one mode can be, as below,
    // the others are just left out of the awards.
    expect(order({ [JDZY]: '101_1' }).refused).toBe(true);
    // A stage that was never won cannot be swept, so no attempt is bought for it.
    const gold = attributesOf(lord.player)[GOLD];
    expect(Object.keys(order({ [SCDB]: '201_1_0_0', [BZLL]: '1' }).reply.awards)).toEqual([String(BZLL)]);
    expect(attributesOf(lord.player)[GOLD]).toBe(gold);
  });

  it('sends the number of energy purchases, from which the client computes the next price', () => {
    info();
    attributesOf(lord.player)[GOLD] = 1000;
    // Marks the first stage as cleared without playing a hunt, so that the order can name it.
    treasureHuntOf({ player: lord.player, now: lord.server.now }).cleared = 1;
    // The player has power for twenty sweeps, and each purchase brings power for four more.
    const { pushed } = order({ [XB]: '1_28' });
    // The last push counts, as it holds the final number: 28 sweeps less the 20 covered leave 8,
    // which takes two purchases of 4 at 20 gold each.
    const purchases = pushed.filter(({ body }) => (body as { type?: number }).type === ENERGY);
    expect(purchases.at(-1)?.body).toMatchObject({ buyCount: 2 });
    expect(attributesOf(lord.player)[GOLD]).toBe(1000 - 20 - 20);
  });

  it('doubles the rewards of a critical sweep', () => {
    info();
    const once = order({ [BZLL]: '1' }).reply.awards[BZLL];
    // With 0 the next sweep is critical. `crits` has one entry for the single sweep: 0 for a plain
    // one, 2 for a doubled one.
    vi.mocked(Math.random).mockReturnValue(0);
    const twice = order({ [BZLL]: '1' }).reply.awards[BZLL];
    expect([once.crits, twice.crits]).toEqual([[0], [2]]);
    expect(twice.awards).not.toBe(once.awards);
  });
});
