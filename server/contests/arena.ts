import { stillPlays } from '../player/visits';
import { awardFor } from '../social/rankPrizes';
import { DAY, HOUR, midnight } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { climbReward, isFight, isWareReached, LAST_PLACE, mayRise, UNRANKED } from '../../src/pvp/arenaRules';
import { arenaReports, climberOf, UNPLACED_RANKING } from './climber';
import { clearOldPlaces, laddersOf, placeOf, leaveLadder, STAGES, takePlace, placeComputerPlayers } from './ladder';
import { chooseOpponentPlaces } from './ladderOpponents';
import { useAttempts } from '../modes/attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, setting, table } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';
import { duelAgainst } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { isPeakBattleDue } from './arenaPeaks';
import { ATTACK, DEFENCE, mayEnter, userRecord, rankRecord } from './arenaRecords';
import { offerOpponents, isStillOpponent } from './arenaOpponents';
import { recordBestPlace, inGold, updatePlace, applyResult } from './arenaPlaces';

// The arena: players fight for the places of a ladder, the ranking of their stage (league). The winner takes the
// loser's place. `ladder` stores the places, and `climber` the rest of a player's state.
//
// The course of an attack: `arenaOpponents` offers five opponents, the player attacks one of them (`onBattle`), and
// `arenaPlaces` changes the places. Each day, the places bring a reward by mail.

// Attacks

onBattle(ATTACK, {
  /**
   * Fights for the place of an offered opponent. The server decides the battle at once; the client then only shows it.
   * `shownPlace` is the opponent's place as the player saw it.
   */
  open(context, shownPlace, opponentUid) {
    const { server, player } = context;
    need(mayEnter(player), Text.NOT_OPEN);
    const opponent = server.playerByUid(Number(opponentUid));
    const { stage, offered } = climberOf(player);
    need(opponent && offered.includes(opponent.uid), Text.HAS_CHANGED);
    need(isStillOpponent(server, player, opponent, shownPlace), Text.HAS_CHANGED);

    // A victory changes both places, so read them first.
    const wasUnranked = !placeOf(server, stage, player.uid);
    const opponentPlace = placeOf(server, stage, opponent.uid);
    const setup = duelAgainst(player, opponent, ATTACK, opponentPlace, DEFENCE);
    useAttempts(context, ATTACK);
    const { star } = simulateBattle(setup, player);
    const isWon = star > 0;
    const reportId = keepBattle(server, setup);

    const [oldPlace, newPlace] = applyResult(server, { attacker: player, defender: opponent, isWon, reportId });
    const dropStr = isWon ? rewardVictory(context, opponent, newPlace, { wasUnranked }) : '';
    // The rewards may have changed the level and the experience.
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    // The client ignores the first two values of `params`.
    const params = `0:0:${oldPlace}:${newPlace}`;
    const result = { type: ATTACK, instId: setup.instId, star, dropStr, params, level, exp };
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', result);
    return setup;
  },
});

/** Gives the rewards for a victory in which the player has won `place`, and returns them as text. */
function rewardVictory(
  context: Context,
  beaten: Player,
  place: number,
  { wasUnranked }: { wasUnranked: boolean },
): string {
  const { player } = context;
  const climber = climberOf(player);
  const hasTakenRevenge = climber.beatenBy === beaten.uid;
  if (hasTakenRevenge) climber.beatenBy = 0;
  const gold = recordBestPlace(player, place, { wasUnranked });
  countChallenge(context, FunctionManageIdx.HOME_ARENA);
  const rewards = [setting(Setting.ARENA_SPOILS), ...(gold ? [inGold(gold)] : [])].join();
  give(context, rewards);
  return rewards;
}

/** A sweep: beats an opponent below the player's own place without a battle. */
on('ProtoCampaign_CampaignArenaSweepReq', ({ ranking: opponentPlace }, context) => {
  const { server, player } = context;
  const ownPlace = placeOf(server, climberOf(player).stage, player.uid) || UNRANKED;
  need(mayEnter(player) && opponentPlace > 0);
  need(!isFight(opponentPlace, ownPlace), Text.HAS_CHANGED);
  useAttempts(context, ATTACK);
  countChallenge(context, FunctionManageIdx.HOME_ARENA);
  const rewards = setting(Setting.ARENA_SPOILS);
  give(context, rewards);
  return { rewards };
});

// Moving up to the next stage (league)

/**
 * Moves the player up to the next stage (league) of the arena. He gets gold for all places that were still above him in
 * the ranking of the old one.
 */
on('ProtoCampaign_CampaignArenaUpgradeRankReq', (_request, context) => {
  const { server, player } = context;
  const climber = climberOf(player);
  const { stage: oldStage, best } = climber;
  need(mayMoveUp(player, best));
  const lastPlace = placeOf(server, oldStage, player.uid) || UNRANKED;
  const gold = climbReward([...table('ARENAREWARD').values()], oldStage, lastPlace, 1);
  if (gold) give(context, inGold(gold));
  leaveLadder(server, oldStage, player.uid);
  climber.stage = oldStage + 1;
  climber.best = 0;
  climber.change = 0;
  climber.offered = [];
  climber.beatenBy = 0;
  return { rank: climber.stage, ranking: 0 };
});

/**
 * Whether the player may enter the next stage (league) of the arena. `place` is the one that counts for it, 0 for none.
 */
function mayMoveUp(player: Player, place: number): boolean {
  const { stage } = climberOf(player);
  const progress = { stage, best: place || UNRANKED, level: attributesOf(player)[LEVEL] };
  const isLastStage = stage >= STAGES;
  return !isLastStage && mayRise(progress, stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE));
}

restrictShop(GameDataConfig.SHOP_TYPE_ARENA_RANK, ({ player }, ware) => {
  const { stage, best } = climberOf(player);
  return isWareReached(ware, stage, best || UNRANKED);
});

// Opponents and rankings for the player

on('ProtoCampaign_CampaignArenaInfoReq', ({ defeat: isArenaOpening }, context) => {
  const { player } = context;
  need(mayEnter(player), Text.NOT_OPEN);
  const climber = climberOf(player);
  const refreshUserList = offerOpponents(context);
  const reply = {
    refreshUserList,
    ranking: updatePlace(context),
    highestHhistory: climber.best,
    rankChange: String(climber.change),
    defeat: climber.defeats,
    rank: climber.stage,
  };
  // The player sees the change of his place only once.
  if (isArenaOpening) climber.change = 0;
  return reply;
});

on('ProtoCampaign_CampaignRefreshHeroReq', (_request, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  return { refreshUserList: offerOpponents(context) };
});

on('ProtoCampaign_CampaignRefreshPlayerReq', ({ playerUid }, { server, player }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  // An offered opponent without a place may belong to another stage, but is fought in the player's stage.
  const isOffered = climberOf(player).offered.includes(other.uid);
  return { refreshUser: userRecord(server, other, climberOf(isOffered ? player : other).stage) };
});

on('ProtoCampaign_CampaignRankingInfoReq', (_request, context) => {
  const { server, player } = context;
  const place = updatePlace(context);
  const { stage, best, change } = climberOf(player);
  return {
    arenaRankUser: rankRecord(server, player, place),
    highestHhistory: best,
    rankChange: String(change),
    rank: stage,
  };
});

const SHOWN_PLACES = 30;

on('ProtoCampaign_CampaignArenaRankingsReq', ({ rank }, { server }) => {
  need(rank >= 1 && rank <= STAGES);
  const best = laddersOf(server)[rank - 1].places.slice(0, SHOWN_PLACES);
  return { rank, arenaRanUserList: best.map((uid, i) => rankRecord(server, server.playerByUid(uid)!, i + 1)) };
});

/** Battle reports of the arena, or of a temple of the pantheon. */
on('ProtoCampaign_CampaignWarReportReq', ({ templeId }, { player }) => {
  const isArena = !templeId;
  if (isArena) climberOf(player).defeats = 0;
  return { warReportList: arenaReports(player, templeId) };
});

// Places and attacks of computer players

everySecond(placeComputerPlayers);

addHabit(8 * HOUR, (computerPlayer, { server, random }) => {
  if (!mayEnter(computerPlayer)) return;
  const climber = climberOf(computerPlayer);
  if (mayMoveUp(computerPlayer, placeOf(server, climber.stage, computerPlayer.uid))) {
    leaveLadder(server, climber.stage, computerPlayer.uid);
    climber.stage++;
  }
  const { places: uidsByPlace } = laddersOf(server)[climber.stage - 1];
  const ownPlace = placeOf(server, climber.stage, computerPlayer.uid);
  const opponentPlaces = chooseOpponentPlaces(ownPlace, uidsByPlace.length, random);
  const opponentUids = opponentPlaces.map((place) => uidsByPlace[place - 1]);
  const opponent = server.playerByUid(opponentUids[Math.floor(random() * opponentUids.length)] ?? 0);
  if (opponent) attackAsComputerPlayer(server, computerPlayer, opponent, random);
  else if (!uidsByPlace.length) takePlace(server, climber.stage, computerPlayer.uid, 0);
});

/** If a battle between computer players is not simulated, luck changes their power by up to this share. */
const LUCK = 0.3;

/**
 * A computer player attacks. The battle is simulated only if the opponent is an active player or the result becomes a
 * peak battle. Otherwise power and luck decide.
 */
function attackAsComputerPlayer(server: GameServer, attacker: Player, opponent: Player, random: () => number): void {
  const { stage } = climberOf(attacker);
  const placeNow = (player: Player) => placeOf(server, stage, player.uid) || UNRANKED;
  const opponentPlace = placeNow(opponent);
  const isAlreadyAhead = placeNow(attacker) < opponentPlace;
  if (isAlreadyAhead) return;
  const isSimulated = stillPlays(server, opponent.uid) || isPeakBattleDue(server, stage, opponentPlace);
  if (isSimulated) {
    const setup = duelAgainst(attacker, opponent, ATTACK, opponentPlace, DEFENCE);
    const isWon = simulateBattle(setup).star > 0;
    applyResult(server, { attacker, defender: opponent, isWon, reportId: keepBattle(server, setup) });
    return;
  }

  const powerWithLuck = (player: Player) => attributesOf(player)[POWER] * (1 - LUCK + 2 * LUCK * random());
  const isWon = powerWithLuck(attacker) > powerWithLuck(opponent);
  if (isWon) takePlace(server, stage, attacker.uid, opponent.uid);
}

// Daily rewards

/** `RANK_AWARD` rows of type `DAILY_REWARDS + n` are the daily rewards of the arena's stage (league) `n`. */
const DAILY_REWARDS = 200;
const ALL_ROWS = 1_000_000;

/** The next time at which daily rewards are paid, in seconds. */
function nextRewardTime({ now }: GameServer): number {
  const [hours] = GameDataConfig.ARENA_REWARD_TIME.split(':').map(Number);
  return midnight(now - hours * HOUR) + DAY + hours * HOUR;
}

onPeriodEnd('arena', nextRewardTime, (server) => {
  clearOldPlaces(server);
  const unplaced = server.standings.within(UNPLACED_RANKING, 1, STAGES, ALL_ROWS);
  laddersOf(server).forEach(({ places }, i) =>
    places.forEach((uid, at) => sendDailyReward(server, uid, i + 1, at + 1)),
  );
  for (const { uid, score } of unplaced) sendDailyReward(server, uid, score[0], UNRANKED);
});

/** Mails the daily reward for a place in an arena stage (league). `UNRANKED` is the place of players without one. */
function sendDailyReward(server: GameServer, uid: number, stage: number, place: number): void {
  const award = stillPlays(server, uid) ? awardFor(DAILY_REWARDS + stage, place) : null;
  if (!award) return;
  const hasPlace = place <= LAST_PLACE;
  const text = hasPlace
    ? translate('You held place {s1} today. Here is your reward.', place)
    : translate('Your reward for today.');
  const letter = { kind: MailKind.SYSTEM, title: translate('Arena'), text, sender: translate('Master of the Arena') };
  sendLater(server, { uid, letter: { ...letter, rewards: award.reward } });
}
