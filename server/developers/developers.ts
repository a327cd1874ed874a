/*
 * Handles the requests of the developers' panel, which write straight into the state of players,
 * legions, cities and the server instead of going through normal play. Each handler first calls
 * `needDevelopers`, then checks its input with `need` where a table or object must exist, and only
 * then changes anything. Some changes are pushed to the client at once, others are seen when it
 * next asks. Progress in the game modes goes through one table of setters, chosen by the mode's
 * number.
 */
import { DAY } from '../../src/core/day';
import { startedByHand } from '../core/byHand';
import { clearLadders } from '../contests/ladder';
import { attributesOf, changeAttributes, LEVEL } from '../player/attributes';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { OWN_REALM } from '../field/realms';
import { occupy } from '../field/plots';
import { clearTreasures, treasureOf } from '../field/treasure';
import { afterEachReply, on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { heroesOf, qualityOf } from '../heroes/heroes';
import { needLegion } from '../legion/legions';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { forgetPayments } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { parseRewards } from '../player/rewards';
import { row, table } from '../core/tables';
import { breakingRanksOf } from '../modes/breakingRanks';
import { openStages } from '../campaign/campaign';
import { endlessTrialOf } from '../modes/endlessTrial';
import { missionProgressOf } from '../tasks/guideMissions';
import { sendHeroProps } from '../heroes/heroUpdates';
import { heroTrialsOf as heroTrials } from '../modes/heroTrials';
import '../modes/jointAssault';
import { jointAssaultOf as jointAssault } from '../modes/jointAssaultRooms';
import { startTreasure } from '../court/kingsTreasure';
import { sendLegionInfo } from '../legion/legion';
import { currentLands } from '../home/manor';
import { buildingLevel } from '../home/city';
import { provingGroundStarsOf } from '../modes/provingGround';
import '../modes/treasureHunt';
import { treasureHuntOf } from '../modes/treasureHuntRun';
import '../modes/westernCampaign';
import { westernCampaignOf } from '../modes/westernRun';

// Commands of the developers' panel. They set what takes players long to reach.

/** Refuses the commands below on a server that was not started for developers. */
const needDevelopers = ({ server }: Context) => need(server.forDevelopers);

// Only levels with a row in `USERLV` are accepted. `changeAttributes` takes differences, not new
// values: going from level 4 to 30 passes 26, and a lower level passes a negative number.
on('ProtoPlayer_PlayerGmChargeLvReq', ({ lv }, context) => {
  needDevelopers(context);
  need(row('USERLV', lv));
  changeAttributes(context, { [LEVEL]: lv - attributesOf(context.player)[LEVEL] });
});

allowLongTexts('ProtoMail_MailGMAddSysMailReq', 5000);
// Each reward must have a positive id and count before the letter is sent. The same string is both
// the text and the attached rewards, so the reader sees what was asked for.
on('ProtoMail_MailGMAddSysMailReq', ({ rewardStr }, context) => {
  needDevelopers(context);
  need(parseRewards(rewardStr).every(({ id, count }) => id > 0 && count > 0));
  const letter = { kind: MailKind.SYSTEM, title: 'Test', text: rewardStr, rewards: rewardStr, sender: 'Developers' };
  sendMail(context.server, context.player, letter);
});

// The land must exist and its building must have the requested level, otherwise nothing is
// changed. `end` and `queue` are set to 0 together with the level.
on('ProtoManor_ManorSetBuildLvReq', ({ manorId, level }, context) => {
  needDevelopers(context);
  const land = currentLands(context)[manorId];
  need(land && buildingLevel(land.build, level));
  // The client then requests the land again.
  Object.assign(land, { level, end: 0, queue: 0 });
});

// City 3 with index 0 leaves a new player with two cleared cities.
on('ProtoCampaign_CampaignOpenCityTestReq', ({ cityId, index }, context) => {
  needDevelopers(context);
  openStages(context.player, cityId, index);
});

on('ProtoActivity_TestClearPayDataReq', (_request, context) => {
  needDevelopers(context);
  forgetPayments(context.player);
});

// Copies the player as he is now; later changes to either account do not belong to this step. The
// answer is the account name with which the copy logs in.
on('ProtoPlayer_PlayerCloneReq', (_request, context) => {
  needDevelopers(context);
  return { passport: context.server.copyPlayer(context.player) };
});

/**
 * Returns the account name of a player. The client's panel shows only account names from `ProtoPlayer_PlayerCloneReq`,
 * so the name is pushed in that message.
 */
on('ProtoPlayer_PlayerGetPassportReq', ({ playerUid }, context) => {
  needDevelopers(context);
  const player = context.server.playerByUid(Number(playerUid));
  need(player);
  context.push('ProtoPlayer_PlayerCloneReq', { passport: player.record.account });
  return {};
});

/** Sets the age of the player's account in days. */
on('ProtoPlayer_PlayerFastCreateAccountReq', ({ day }, context) => {
  needDevelopers(context);
  // Moves the creation time back from now: day 0 means created just now, day 3 means three times
  // `DAY` earlier.
  context.player.record.created = Math.floor(context.now) - day * DAY;
  return {};
});

/** Starts all activities of a type now. */
on('ProtoPlayer_PlayerModifyDataReq', ({ type }, context) => {
  // A plan has no type of its own, so it is found through its row in `ACTIVITY_DEFINE`. Plans
  // whose definition has no row are passed over.
  needDevelopers(context);
  const plans = [...table('ACTIVITY_PLAN').values()].filter(
    ({ define }) => row('ACTIVITY_DEFINE', define)?.type === type,
  );
  // Refuses a type without plans, so the developer does not take a mistyped number for a success.
  need(plans.length);
  // Start times are kept by plan id, so sending the command again replaces the earlier start with
  // the present time.
  for (const { id } of plans) startedByHand(context.server)[id] = context.server.now;
  return {};
});

/**
 * Kept in memory only and held weakly: the logging ends with the `Player` object and is not part
 * of the player's data.
 */
const loggedPlayers = new WeakSet<Player>();

/** Logs the names of all messages that are pushed to this player after his requests. */
on('ProtoPlayer_PlayerMonitoringInterfacesReq', ({ isStart }, context) => {
  needDevelopers(context);
  if (isStart) loggedPlayers.add(context.player);
  else loggedPlayers.delete(context.player);
  return {};
});
// Runs after the replies to all players, so it first checks whether this one is being logged.
afterEachReply(({ player, pushes }) => {
  if (loggedPlayers.has(player)) console.log(`player ${player.uid}:`, pushes.map(({ name }) => name).join(' '));
});

// The chapter must occur in `GUIDEMISSION`. `claimed` is emptied in the same step, so nothing
// counts as claimed in the chapter that is set.
on('ProtoMission_MissionGMModifyGuideMissionReq', ({ gp }, context) => {
  needDevelopers(context);
  need([...table('GUIDEMISSION').values()].some((mission) => mission.gp === gp));
  Object.assign(missionProgressOf(context.player), { chapter: gp, claimed: [] });
  return {};
});

on('ProtoCampaign_CampaignArenaDeleteAllDataReq', (_request, context) => {
  needDevelopers(context);
  clearLadders(context.server);
  return {};
});

// The new owner is the developer's own legion. `needLegion` is evaluated before `handOver` runs,
// so without a legion the city stays as it was.
on('ProtoCityWar_CityWarTestChangeCityOwnerReq', ({ cityId }, context) => {
  needDevelopers(context);
  const city = cityById(context.server, cityId);
  need(city);
  handOver(context.server, city, needLegion(context).uid);
  return { cityId };
});

// Unlike the player's level, this is written directly, so the legion's information has to be sent
// afterwards.
on('ProtoFaction_FactionModifyFactionLvReq', ({ lv }, context) => {
  needDevelopers(context);
  need(row('FACTION_LV', lv));
  const legion = needLegion(context);
  legion.level = lv;
  sendLegionInfo(context.server, legion);
  return {};
});

// The player himself becomes the leader, in the server's own realm. If `occupy` reports failure,
// the request is refused.
on('ProtoQinHuangTreasure_TreasureSetTreasureOccupySpaceInfoReq', (target, context) => {
  needDevelopers(context);
  need(occupy(context.server, { target, leader: { server: OWN_REALM, uid: context.player.uid } }));
  return {};
});

/** Starts the king's treasure again. Removes the chests of the last one. */
function reopenTreasure(server: GameServer, at: number): void {
  // The old state is reset before the new start, so that the clearing cannot touch what the new
  // treasure brings.
  treasureOf(server).opened = 0;
  clearTreasures(server);
  startTreasure(server, at);
}

on('ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureTestReq', (_request, context) => {
  needDevelopers(context);
  reopenTreasure(context.server, context.now);
  return {};
});

/** Both times are in server seconds. */
on(
  'ProtoFactionKingTreasure_FactionKingTreasureSetFactionKingTreasureTimeReq',
  ({ treasureOpenTime, treasureLimitTime }, context) => {
    needDevelopers(context);
    // The limit is set before the treasure is started again. An opening time of 0 means now,
    // because 0 is falsy after the conversion from bigint.
    treasureOf(context.server).limit = Number(treasureLimitTime);
    reopenTreasure(context.server, Number(treasureOpenTime) || context.now);
    return {};
  },
);

// Only heroes of exactly `currentQuality` are changed. They are collected before the first change,
// and nothing is sent if there are none.
on('ProtoHero_OnekeyUpgradeQualityReq', ({ currentQuality, targetQuality }, context) => {
  needDevelopers(context);
  const raised = Object.values(heroesOf(context.player)).filter((hero) => qualityOf(hero) === currentQuality);
  for (const hero of raised) hero.quality = targetQuality;
  if (raised.length) sendHeroProps(context, raised);
  return {};
});

/**
 * Gives three stars to each id up to and including `last`: ids 1, 2, 3 and 5 with `last` 3 give
 * stars to 1, 2 and 3. This relies on ids rising with the stages.
 */
const threeStarsUpTo = (ids: Iterable<number>, last: number) =>
  Object.fromEntries([...ids].filter((id) => id <= last).map((id) => [id, 3]));

/**
 * Functions that set the player's progress in a mode to a stage, by the number of the mode in the developers' panel.
 */
const STAGE_SETTERS: Record<number, (player: Player, stage: number, now: number) => void> = {
  // Replaces the whole record, so setting a lower stage also takes away the stars beyond it.
  901: (player, stage) =>
    void (heroTrials(player).stars = threeStarsUpTo(
      [...table('FB_HEROCINST').values()].map(({ id }) => id),
      stage,
    )),
  // Writes into the existing record instead of replacing it, so stars of later sections stay.
  902: (player, stage) =>
    void Object.assign(
      provingGroundStarsOf(player),
      threeStarsUpTo(
        [...table('FB_CLASSIC_SECTION').values()].map(({ id }) => id),
        stage,
      ),
    ),
  // The trial stands one stage after the highest: 12 gives `high` 12 and `now` 13.
  906: (player, stage) => void Object.assign(endlessTrialOf(player), { high: stage, now: stage + 1 }),
  // `beaten` is emptied along with the new layer, so nothing in it counts as beaten yet.
  909: (player, stage) => void Object.assign(breakingRanksOf(player), { layer: stage, beaten: [] }),
  911: (player, stage) => void (jointAssault(player).passed = stage),
  // The only setter that needs the time, because `treasureHuntOf` asks for it.
  915: (player, stage, now) => void (treasureHuntOf({ player, now }).cleared = stage),
  920: (player, stage) =>
    void (westernCampaignOf(player).best = threeStarsUpTo(
      [...table('FB_WEST').values()].map(({ id }) => id),
      stage,
    )),
};

// `data` is "mode:stage", for example `906:12`. An unknown mode, a stage of 0 and a missing or
// unreadable stage are all refused, as comparing `undefined` or `NaN` with 0 gives false.
on('ProtoPlayer_PlayerGmModifyFbLayerReq', ({ data }, context) => {
  needDevelopers(context);
  const [mode, stage] = data.split(':').map(Number);
  need(STAGE_SETTERS[mode] && stage > 0);
  STAGE_SETTERS[mode](context.player, stage, context.now);
  return {};
});
