import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { Setting } from '../../src/core/settings';
import { isNewcomer, Job, JobSystem, nextContest, SeatKind, seatsOf } from '../../src/legion/postRules';
import { attributesOf, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { type Legion, legionByUid, legionOf, levelRow, needLegion } from './legions';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';
import { sendLegionInfo } from './legion';
import { duelAgainst } from '../battle/battleSetup';
import {
  type Seat,
  systemOf,
  lastContestsOf,
  contestIndex,
  holderOfSeat,
  giveSeat,
  takenFrom,
  announcePost,
} from './legionSeats';

// Members compete for the seats of a legion. For a free one a member only applies; otherwise he fights the member who
// holds it.

/** Takes a free seat of a post in the legion. For a seat with a holder there is a battle instead. */
on('ProtoFaction_FactionChallengeJobReq', (request, context) => {
  const { challengeUid: holder, challengeJobType: kind, challengeJobSite: site, challengeJobTitle: job } = request;
  const { server, player, now } = context;
  const seat = { job, kind, site };
  const legion = needContest(context, seat);
  need(!holder && !holderOfSeat(legion, seat), Text.POST_CHANGED);
  giveSeat(legion, String(player.uid), seat);
  lastContestsOf(player)[contestIndex(seat)] = Math.floor(now);
  announcePost(context, legion, String(player.uid), takenFrom(server));
});

/** Refuses a player who may not compete now for this seat of a post in the legion. */
function needContest({ server, player, now }: Context, seat: Seat): Legion {
  const { job, kind, site } = seat;
  const legion = needLegion({ server, player });
  const member = legion.members[player.uid];
  need(systemOf(server, legion) === JobSystem.CONTEST);
  need(kind === SeatKind.CONTRIBUTION || kind === SeatKind.POWER);
  const isContestedPost = job === Job.DEPUTY || job === Job.CAPTAIN;
  // The higher a post, the lower is its number.
  const isOwnPostOrHigher = job <= member.job;
  need(isContestedPost && isOwnPostOrHigher);
  const doesSeatExist = site > 0 && site <= seatsOf(levelRow(legion).jobnum, job);
  need(doesSeatExist, Text.POST_CHANGED);
  // Members must wait after a contest, and after they have joined the legion.
  const lastContest = lastContestsOf(player)[contestIndex(seat)];
  const mustWaitUntil = nextContest(lastContest, numberSetting(Setting.CONTEST_PAUSE), member.joined);
  need(mustWaitUntil <= now);
  return legion;
}

// Battles for a seat

/** What the client receives if the player has won the battle but does not get the post. */
const WON_WITHOUT_POST = { params: 'invalid' };

onBattle(BattleType.COMBAT_TYPE_JOBCHALLENGE, {
  isBinding: true,
  /**
   * Begins a battle against the holder of a seat. The player must have more power or more contribution, depending on
   * the kind of seat.
   */
  open(context, instId, params) {
    const { server, player, now } = context;
    const { seat, holder } = contestedSeat(params);
    const legion = needContest(context, seat);
    const rival = server.playerByUid(Number(holder));
    need(rival && rival !== player && holderOfSeat(legion, seat) === holder, Text.POST_CHANGED);
    const isForPower = seat.kind === SeatKind.POWER;
    const valueOf = (fighter: Player) =>
      isForPower ? attributesOf(fighter)[POWER] : legion.members[fighter.uid].contribution;
    need(valueOf(player) > valueOf(rival), isForPower ? Text.POWER_TOO_LOW : Text.CONTRIBUTION_TOO_LOW);
    const setup = duelAgainst(player, rival, BattleType.COMBAT_TYPE_JOBCHALLENGE, instId);
    lastContestsOf(player)[contestIndex(seat)] = Math.floor(now);
    sendLegionInfo(server, legion);
    return setup;
  },
  /** The player's legion and post before the battle. */
  stake(context) {
    const legion = legionOf(context);
    return { legion: legion?.uid ?? 0, job: legion?.members[context.player.uid].job ?? Job.MEMBER };
  },
  /**
   * Gives the winner the seat, unless something has changed in the legion during the battle. `stake` has the winner's
   * legion and post at the start of the battle.
   */
  end(context, { stars, params, stake }) {
    const { server, player } = context;
    const isDefeat = !stars;
    if (isDefeat) return;
    const legion = legionByUid(server, stake.legion);
    const { seat, holder: beatenHolder } = contestedSeat(params);
    if (!legion || !mayTakeSeat(context, legion, seat)) return WON_WITHOUT_POST;

    const uid = String(player.uid);
    const currentHolder = holderOfSeat(legion, seat);
    // The seat may also have become free, or the player may have received it without the battle.
    const hasThirdMemberWon = currentHolder && currentHolder !== beatenHolder && currentHolder !== uid;
    if (hasThirdMemberWon) {
      // The player can compete for such a seat again at once, without the usual pause after a contest.
      lastContestsOf(player)[contestIndex(seat)] = 0;
      sendLegionInfo(server, legion);
      return WON_WITHOUT_POST;
    }

    const previousHolder = giveSeat(legion, uid, seat);
    announcePost(context, legion, uid, takenFrom(server, previousHolder), previousHolder);
    // Clients show the old and the new post.
    return { params: `${stake.job}:${seat.job}` };
  },
});

/** Reads the parameters of a battle for a seat: "holder|kind|job|site". */
function contestedSeat(params: string): { seat: Seat; holder: string } {
  const [holder, kind, job, site] = params.split('|').map(Number);
  return { seat: { kind, job, site }, holder: String(holder) };
}

/**
 * Seconds within which a player must win the battle for a post. He may have left the battle and returned to it much
 * later.
 */
const LONGEST_CONTEST = DAY;

/** Whether the winner of a battle for a seat may still get it. The legion may have changed during the battle. */
function mayTakeSeat({ server, player, now }: Context, legion: Legion, seat: Seat): boolean {
  const member = legion.members[player.uid];
  if (!member) return false;
  // Newcomers cannot begin such a battle: the player has left the legion and joined it again since.
  if (isNewcomer(member.joined, now)) return false;
  // A player who has received a higher post during the battle keeps it. The higher a post, the lower is its number.
  if (member.job < seat.job) return false;
  const isStillContested = systemOf(server, legion) === JobSystem.CONTEST;
  const battleBeganAt = lastContestsOf(player)[contestIndex(seat)];
  return isStillContested && now < battleBeganAt + LONGEST_CONTEST;
}
