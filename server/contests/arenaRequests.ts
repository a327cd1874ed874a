import { Text } from '../../src/core/texts';
import { arenaReports, climberOf } from './climber';
import { laddersOf } from './ladder';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { existingPlayer } from '../core/Player';
import { mayEnter, userRecord, rankRecord } from './arenaRecords';
import { offerOpponents } from './arenaOpponents';
import { updatePlace } from './arenaPlaces';
import { LAST_STAGE } from '../../src/pvp/arena/arenaRules';

// What players see of the arena: their opponents, its rankings and their battle reports.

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
  need(rank >= 1 && rank <= LAST_STAGE);
  const best = laddersOf(server)[rank - 1].places.slice(0, SHOWN_PLACES);
  return { rank, arenaRanUserList: best.map((uid, i) => rankRecord(server, existingPlayer(server, uid), i + 1)) };
});

/** Battle reports of the arena, or of a temple of the pantheon. */
on('ProtoCampaign_CampaignWarReportReq', ({ templeId }, { player }) => {
  const isArena = !templeId;
  if (isArena) climberOf(player).defeats = 0;
  return { warReportList: arenaReports(player, templeId) };
});
