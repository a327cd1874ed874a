/*
 * Each test makes its own player through `world`, then talks to the server as a client would:
 * `fight` plays a stage and gives its stars or 'closed', and `ask` sends one request whose
 * `refused` is set if a rule forbids it. Between requests the tests write straight into the saved
 * stars, gold and teams, which the handlers read next. So the order of lines within a test
 * matters, while the tests themselves share no player.
 */
import { expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { attributesOf, GOLD } from '../player/attributes';
import './heroTrials';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { teamsOf } from '../heroes/teams';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const STANDARD = 12101;

/** The player's saved stars by stage. Tests set them, so that they do not depend on the results of battles. */
const stars = (player: Player) =>
  player.slice<{ stars: Record<string, number> }>('heroTrials', () => ({ stars: {} })).stars;

/** A strong player, with a `fight` function for the stages of the hero trials. */
function world() {
  const own = fighter();
  return { ...own, fight: (stage: number) => own.fight(TYPE, stage) };
}

it('opens stage after stage; first victories are free, later ones use up attempts', () => {
  const { player, server, ask, fight } = world();
  expect(fight(102)).toBe('closed');
  for (const stage of [101, 102, 103]) expect(fight(stage), `stage ${stage}`).toBeGreaterThan(0);
  // Stage 104 does not admit guards, and the team has one.
  expect(fight(104)).toBe('closed');
  // The first hero stays out of the new team, and -1 fills the last two places. The stages that
  // refused the old team can then be won.
  const [, ...others] = Object.keys(heroesOf(player));
  teamsOf(player)[TYPE] = `${others.join(',')},-1,-1`;
  for (const stage of [104, 105, 201]) expect(fight(stage), `stage ${stage}`).toBeGreaterThan(0);
  stars(player)[101] = 3;
  const sweep = () => ask('ProtoCampaign_CampaignHeroTrialsMopupReq', { instId: 101 });
  // Six first victories came before this, and five sweeps still succeed, so those victories took
  // none of the five attempts.
  for (let attempt = 1; attempt <= 5; attempt++) expect(sweep().refused, `attempt ${attempt}`).toBeUndefined();
  expect(sweep().refused).toBe(true);
  server.now += DAY;
  expect(sweep().refused).toBeUndefined();
});

it('gives each star box once, when its stars are reached', () => {
  const { player, ask, fight } = world();
  const claim = (star: number) => ask('ProtoCampaign_CampaignAcceptHeroTrialsRewardReq', { chapterId: 1, star });
  fight(101);
  // One stage cannot give five stars. With two stages at three stars each, the total of 6 reaches
  // the box.
  expect(claim(5).refused).toBe(true);
  fight(102);
  Object.assign(stars(player), { 101: 3, 102: 3 });
  // The bag must already hold some of this item: with none, `before + 4` would be NaN and the
  // check would fail.
  const before = bagOf(player)[STANDARD];
  expect(claim(5).refused).toBeUndefined();
  expect(bagOf(player)[STANDARD]).toBe(before + 4);
  expect(claim(5).refused).toBe(true);
});

it('offers five reward cards after a victory: two are free, the others cost gold', () => {
  const { player, ask, fight } = world();
  fight(101);
  attributesOf(player)[GOLD] = 50;
  const turn = () => ask('ProtoCampaign_CampaignAcqOneTurnoverReq', { type: TYPE });
  const gold = () => attributesOf(player)[GOLD];
  turn();
  turn();
  expect(gold()).toBe(50);
  // Two turns left the gold at 50. The third costs 20, and the refused fourth leaves the remaining
  // 30 untouched.
  turn();
  expect(gold()).toBe(30);
  expect(turn().refused).toBe(true);
  expect(gold()).toBe(30);
  // Free turns that the player has not used are made for him when the next cards are offered.
  const before = bagOf(player)[STANDARD] ?? 0;
  fight(102);
  // The turns for stage 101 are used up, so the two free ones counted here belong to stage 102.
  // They are made when stage 103 offers its cards.
  fight(103);
  expect(bagOf(player)[STANDARD]).toBeGreaterThanOrEqual(before + 2);
});

it('counts victories for challenge tasks and rewards each task once', () => {
  const { ask, fight } = world();
  const claim = (...id: number[]) => ask('ProtoMission_MissionGetChallengeRawReq', { id });
  fight(101);
  expect(claim(101).refused).toBe(true);
  fight(102);
  // Here 101 is the id of a task, not of a stage. Naming it twice refuses the whole request and
  // gives nothing, as the single claim after it still succeeds.
  expect(claim(101, 101).refused).toBe(true);
  expect(claim(101).refused).toBeUndefined();
  expect(claim(101).refused).toBe(true);
  const { info } = ask('ProtoMission_MissionChallengeInfoReq').reply as {
    info: { funId: number; data: Record<number, { value: object; state: number[] }> }[];
  };
  expect(info.find(({ funId }) => funId === FunctionManageIdx.INSTANCE_HERO_CHAPTER)!.data[0]).toEqual({
    value: { win: 2 },
    state: [101],
  });
});
