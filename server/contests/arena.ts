import { portraitOf } from '../player/frames';
import { stillPlays } from '../player/visits';
import { awardFor } from '../social/rankPrizes';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR, midnight } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { climbReward, isFight, isWareReached, LAST_PLACE, mayRise, UNRANKED } from '../../src/pvp/arenaRules';
import { addReport, arenaReports, climberOf, UNPLACED_RANKING } from './climber';
import {
  improvesPlace,
  clearOldPlaces,
  laddersOf,
  placeOf,
  leaveLadder,
  STAGES,
  restoreLostPlace,
  takePlace,
  placeComputerPlayers,
} from './ladder';
import { chooseOpponentPlaces, OPPONENTS_OFFERED, bestOfferedPlace } from './ladderOpponents';
import { otherOpponents } from './opponents';
import { heroInfo, legionMark, teamHeroes } from '../battle/contestants';
import { useAttempts } from '../modes/attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mails';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { Work, countSeasonWork } from '../season/rivalry';
import { everySecond } from '../core/seconds';
import { numberSetting, setting, table } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';
import { powerOf } from '../heroes/heroPower';
import { duelAgainst, simulateBattle } from '../battle/battleSetup';

// The arena: players fight for the places of a ladder, the ranking of their stage (league). The winner takes the
// loser's place. `ladder.ts` stores the places, and `climber.ts` stores the rest of a player's state.
//
// The course of an attack: `offerOpponents` offers five opponents, the player attacks one of them (`onBattle`), and
// `applyResult` changes the places. Each day, the places bring a reward by mail.

const { COMBAT_TYPE_JJC: ATTACK, COMBAT_TYPE_JJCDEF: DEFENCE } = BattleType;
const SHOWN_PLACES = 30;
const ALL_ROWS = 1_000_000;
/** Battles for the places 1 to `PEAK_PLACES` of the ranking are saved as peak battles, which every player can watch. */
const PEAK_PLACES = 3;
const MAX_PEAK_BATTLES = 20;
/** If a battle between computer players is not simulated, luck changes their power by up to this share. */
const LUCK = 0.3;
const SECONDS_BETWEEN_PEAK_BATTLES = 8 * HOUR;
/** `RANK_AWARD` rows of type `DAILY_REWARDS + n` are the daily rewards of the arena's stage (league) `n`. */
const DAILY_REWARDS = 200;

const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_ARENA);

// Player records for clients

/** The power with which the arena shows a player: that of his defence team, except in reports of his attacks. */
const shownPower = (player: Player, team = DEFENCE) =>
  isComputerPlayer(player.uid) ? attributesOf(player)[POWER] : powerOf(player, teamHeroes(player, team));

/** An opponent for the client. He has the place and the power of his defence team in the ranking of `stage`. */
function userRecord(server: GameServer, player: Player, stage: number): Init<Messages['ProtoCampaign.RefreshUser']> {
  const place = placeOf(server, stage, player.uid) || UNRANKED;
  return {
    playerUid: player.uid,
    ranking: place,
    name: profileOf(player).name,
    level: attributesOf(player)[LEVEL],
    power: shownPower(player),
    first: profileOf(player).icon,
    heroInfo: heroInfo(player, DEFENCE),
    // Clients read the place of a player from another stage here.
    rank: place,
    headFrame: portraitOf(player, server.now),
    ...legionMark(server, player),
  };
}

/** A row of the arena's ranking for the client. */
function rankRecord(server: GameServer, player: Player, place: number): Init<Messages['ProtoCampaign.ArenaRankUser']> {
  return {
    playerUid: player.uid,
    ranking: place,
    name: profileOf(player).name,
    power: shownPower(player),
    icon: profileOf(player).icon,
    headFrame: portraitOf(player, server.now),
    heroInfo: heroInfo(player, DEFENCE),
    level: attributesOf(player)[LEVEL],
  };
}

// Offered opponents

/** Chooses the opponents whom the player can attack now, and returns them for his client. */
function offerOpponents(context: Context): Init<Messages['ProtoCampaign.RefreshUser']>[] {
  const { server, player } = context;
  const climber = climberOf(player);
  const { stage, beatenBy } = climber;
  const { places: uidsByPlace } = laddersOf(server)[stage - 1];
  const ownPlace = uidsByPlace.indexOf(player.uid) + 1;
  const chosenPlaces = chooseOpponentPlaces(ownPlace, uidsByPlace.length, Math.random);
  const offered = chosenPlaces.map((place) => uidsByPlace[place - 1]);

  // Revenge: the player who beat him last replaces one of them, if his place is better and close enough to be offered.
  const revengePlace = uidsByPlace.indexOf(beatenBy) + 1;
  const isInReach = revengePlace >= bestOfferedPlace(ownPlace, uidsByPlace.length);
  const isBetter = !ownPlace || revengePlace < ownPlace;
  if (isInReach && isBetter && !offered.includes(beatenBy)) offered[0] = beatenBy;

  // If the ladder (ranking of an arena stage) has too few players, others without a place fill up the offer.
  const missingOpponents = OPPONENTS_OFFERED - offered.length;
  if (missingOpponents > 0) {
    const candidates = otherOpponents(context, attributesOf(player)[POWER], mayEnter).map(({ uid }) => uid);
    offered.push(...candidates.filter((uid) => !uidsByPlace.includes(uid)).slice(0, missingOpponents));
  }

  climber.offered = offered;
  return offered
    .map((uid) => userRecord(server, server.playerByUid(uid)!, stage))
    .sort((a, b) => Number(a.ranking) - Number(b.ranking));
}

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

on('ProtoCampaign_CampaignArenaRankingsReq', ({ rank }, { server }) => {
  need(rank >= 1 && rank <= STAGES);
  const best = laddersOf(server)[rank - 1].places.slice(0, SHOWN_PLACES);
  return { rank, arenaRanUserList: best.map((uid, i) => rankRecord(server, server.playerByUid(uid)!, i + 1)) };
});

// Battles and the places that they change

/**
 * Saves `place` if it is the player's best one in his stage so far, and returns the gold for the places gained. 1 is
 * the best place, and 0 means none. `wasUnranked`: the player had no place before this battle.
 */
function recordBestPlace(player: Player, place: number, { wasUnranked = false } = {}): number {
  const climber = climberOf(player);
  const { stage, best: oldBest } = climber;
  const hasImproved = place > 0 && (!oldBest || place < oldBest);
  if (!hasImproved) return 0;
  const startPlace = Math.min(oldBest || LAST_PLACE, LAST_PLACE);
  // Entering the ranking of a higher stage counts as one place more.
  const entersHigherStage = wasUnranked && stage > 1;
  const gold = climbReward([...table('ARENAREWARD').values()], stage, startPlace, place, entersHigherStage);
  climber.best = place;
  return gold;
}

const inGold = (gold: number) => `3:${GameDataConfig.RESOURCE_ID_GOLD}:${gold}`;

/** Returns the player's place, after paying him for places that he has gained because players above him have left. */
function updatePlace(context: Context): number {
  const { server, player } = context;
  const { stage, best } = climberOf(player);
  const hasHadPlace = best > 0;
  // A player whom others have pushed off the end of a full ranking gets a place at its end again.
  if (hasHadPlace) restoreLostPlace(server, stage, player.uid);
  const place = placeOf(server, stage, player.uid);
  const gold = recordBestPlace(player, place);
  if (gold) give(context, inGold(gold));
  return place;
}

interface Fight {
  attacker: Player;
  defender: Player;
  isWon: boolean;
  reportId: number;
}

/**
 * Applies the result of a battle: swaps the places, adds a report for each player, offers a beaten defender revenge,
 * and saves a battle for one of the first places as a peak battle. Returns the attacker's place before and after.
 */
function applyResult(server: GameServer, fight: Fight): [before: number, after: number] {
  const { attacker, defender, isWon } = fight;
  const { stage } = climberOf(attacker);
  const placeNow = (player: Player) => placeOf(server, stage, player.uid) || UNRANKED;
  const placesBefore = { attacker: placeNow(attacker), defender: placeNow(defender) };
  if (isWon) {
    takePlace(server, stage, attacker.uid, defender.uid);
    countSeasonWork(server, attacker.uid, Work.ARENA);
  }

  const attackerPlace = placeNow(attacker);
  reportFight(server, fight, attacker, placesBefore.attacker - attackerPlace);
  reportFight(server, fight, defender, placesBefore.defender - placeNow(defender));
  if (isWon && !isComputerPlayer(defender.uid))
    changePlayer(server, defender, (context) => {
      const climber = climberOf(defender);
      climber.defeats++;
      climber.beatenBy = attacker.uid;
      context.push('ProtoCampaign_CampaignArenaDefeatReq', { defeat: climber.defeats });
    });

  if (placesBefore.defender <= PEAK_PLACES) savePeakBattle(server, stage, fight, placesBefore);
  return [placesBefore.attacker, attackerPlace];
}

/** Adds a fight to the reports of `player`, who is one of the two fighters. Computer players need no reports. */
function reportFight(server: GameServer, fight: Fight, player: Player, placesGained: number): void {
  if (isComputerPlayer(player.uid)) return;
  const isAttacker = player === fight.attacker;
  const opponent = isAttacker ? fight.defender : fight.attacker;
  climberOf(player).change = placesGained;
  addReport(player, {
    reUid: opponent.uid,
    oppositeName: profileOf(opponent).name,
    lv: attributesOf(opponent)[LEVEL],
    challengeValid: String(isAttacker),
    winValid: String(fight.isWon === isAttacker),
    rankChange: placesGained,
    battTime: Math.floor(server.now * 1000),
    reportId: fight.reportId,
    battleType: ATTACK,
  });
}

/**
 * Whether the player can still attack an offered opponent, who had the place `shownPlace` on the player's screen. Both
 * may have moved since: the opponent may be out of reach, or a victory may no longer improve the player's place.
 */
function isStillOpponent(server: GameServer, player: Player, opponent: Player, shownPlace: number): boolean {
  const { stage } = climberOf(player);
  const ownPlace = placeOf(server, stage, player.uid);
  const opponentPlace = placeOf(server, stage, opponent.uid);
  if (!opponentPlace) {
    const wasShownWithoutPlace = shownPlace > LAST_PLACE;
    // An opponent who has lost his place meanwhile can only be attacked by a player without a place.
    return wasShownWithoutPlace || !ownPlace;
  }

  // Both may have moved a little, so the player can attack whomever a player on his best offered place could attack.
  const { length: ladderLength } = laddersOf(server)[stage - 1].places;
  const bestOffered = bestOfferedPlace(ownPlace, ladderLength);
  const isInReach = opponentPlace >= bestOfferedPlace(bestOffered, ladderLength);
  return isInReach && improvesPlace(ownPlace, opponentPlace);
}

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

/** Battle reports of the arena, or of a temple of the pantheon. */
on('ProtoCampaign_CampaignWarReportReq', ({ templeId }, { player }) => {
  const isArena = !templeId;
  if (isArena) climberOf(player).defeats = 0;
  return { warReportList: arenaReports(player, templeId) };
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

restrictShop(GameDataConfig.SHOP_TYPE_ARENA_RANK, ({ player }, ware) => {
  const { stage, best } = climberOf(player);
  return isWareReached(ware, stage, best || UNRANKED);
});

// Peak battles

type Peak = Init<Messages['ProtoCampaign.PeakWarReport']>;
const peaks = (server: GameServer) => server.world.slice<Record<string, Peak[]>>('arenaPeaks', () => ({}));

/** Saves a battle for one of the first places, so that every player can watch it. Only the latest ones are kept. */
function savePeakBattle(
  server: GameServer,
  stage: number,
  { attacker, defender, isWon, reportId }: Fight,
  placesBefore: { attacker: number; defender: number },
): void {
  const peakBattles = (peaks(server)[stage] ??= []);
  peakBattles.push({
    attackName: profileOf(attacker).name,
    defenseName: profileOf(defender).name,
    result: isWon,
    reportId,
    attackHeroInfo: heroInfo(attacker, ATTACK),
    defenseHeroInfo: heroInfo(defender, DEFENCE),
    attackPower: shownPower(attacker, ATTACK),
    defensePower: shownPower(defender),
    battTime: Math.floor(server.now * 1000),
    attackRanking: placesBefore.attacker,
    defenseRanking: placesBefore.defender,
    attackPlayerUid: attacker.uid,
    defensePlayerUid: defender.uid,
  });
  peakBattles.splice(0, peakBattles.length - MAX_PEAK_BATTLES);
}

on('ProtoCampaign_CampaignPeakWarReportReq', (_request, { server }) => ({
  mapPeakWarReports: Object.fromEntries(
    Object.entries(peaks(server)).map(([stage, peakWarReports]) => [stage, { peakWarReports }]),
  ),
}));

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

/**
 * Whether to simulate a battle between two computer players and save it as a peak battle. This is done for the best
 * places, if players take part in the arena and the last peak battle is long enough ago.
 */
function isPeakBattleDue(server: GameServer, stage: number, place: number): boolean {
  if (place > PEAK_PLACES) return false;
  const hasPlayers = laddersOf(server).some(({ places: uids }) => uids.some((uid) => !isComputerPlayer(uid)));
  const lastPeakBattle = Number(peaks(server)[stage]?.at(-1)?.battTime ?? 0) / 1000;
  return hasPlayers && lastPeakBattle < server.now - SECONDS_BETWEEN_PEAK_BATTLES;
}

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
