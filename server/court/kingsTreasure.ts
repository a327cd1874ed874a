import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { DAY, MINUTE } from '../../src/core/day';
import { KING } from '../../src/court/powerRules';
import { BOSS_KEY } from '../../src/fieldmap/rules';
import { Text } from '../../src/core/texts';
import { seasonNumber, weekStart } from '../core/weekly';
import type { Context } from '../core/Context';
import { courtOf } from './court';
import {
  treasureLogOf,
  clearTreasures,
  kingsName,
  latestOpening,
  openTreasure,
  treasurePlaces,
  treasureOf,
  treasureRows,
} from '../field/treasure';
import { sendTreasures, kingsRecord, treasureInfo } from '../field/treasureRecords';
import { chestsOf, BEASTS_TREASURE } from '../field/treasureChests';
import { marchByKey } from '../field/marches';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { isComputerPlayer } from '../core/uids';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { setting } from '../core/tables';

// The king's treasure of the week. The king searches for a better treasure and another place, and opens it. A computer
// player who is king does so on the third evening. `treasure` puts its chests on the field map.

// The king prepares and opens the treasure

/** The king searches for a better treasure. */
on('ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq', (_request, context) => {
  const treasure = needTreasureOfKing(context);
  need(treasure.treasure !== treasureRows().at(-1)!.id, Text.LIMIT_REACHED);
  pay(context, nextPrice(splitList(setting(Setting.TREASURE_SEARCHES)), treasure.searches));
  searchTreasure(context.server);
  return { treasureId: treasure.treasure, refreshTreasureNum: treasure.searches };
});

/** Probability that the king's next search finds a treasure that is one level higher. */
const CHANCE_OF_NEXT_LEVEL = 0.75;

/** The king's search finds a better treasure with some luck. His first search always finds the smallest one. */
function searchTreasure(server: GameServer, random = Math.random): void {
  const treasure = treasureOf(server);
  const treasures = treasureRows();
  const level = treasures.findIndex(({ id }) => id === treasure.treasure);
  if (level < 0 || random() < CHANCE_OF_NEXT_LEVEL)
    treasure.treasure = treasures[Math.min(level + 1, treasures.length - 1)].id;
  treasure.searches++;
}

/** The king chooses another place, at random. */
on('ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq', (_request, context) => {
  const treasure = needTreasureOfKing(context);
  pay(context, nextPrice(splitList(setting(Setting.TREASURE_MOVES)), treasure.moves));
  const others = treasurePlaces().filter((place) => place !== treasure.place);
  treasure.place = others[Math.floor(Math.random() * others.length)];
  treasure.moves++;
  return { treasureAreaPointStr: treasure.place, refreshTreasureAreaNum: treasure.moves };
});

/** The king opens the treasure: its chests appear on the field map. */
on('ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq', (_request, context) => {
  needTreasureOfKing(context);
  // The beast on the field map must be gone first, and so must the chests that it leaves.
  need(!marchByKey(context.server, BOSS_KEY) && !chestsOf(context.server, BEASTS_TREASURE).length);
  startTreasure(context.server);
  return {};
});

export function startTreasure(server: GameServer, at = server.now): void {
  openTreasure(server, at);
  sendTreasures(server);
}

/**
 * Returns the treasure for changes. Refuses everybody but the king, and a treasure that is open or can no longer be
 * opened.
 */
function needTreasureOfKing({ server, player }: Context) {
  const treasure = treasureOf(server);
  need(courtOf(server).posts[KING]?.uid === player.uid && !treasure.opened);
  need(isOpen(player, FunctionManageIdx.PALACE_TREASURE), Text.NOT_OPEN);
  need(server.now < latestOpening(server), Text.IS_OVER);
  return treasure;
}

/**
 * Seconds after the start of the week at which a computer player who is king opens the treasure: on the third evening.
 */
const COMPUTER_KING_OPENS_AFTER = 2.6 * DAY;
const COMPUTER_KING_SEARCHES = 3;

/** Once a minute: opens the treasure of a computer player who is king, and removes treasures whose time is over. */
everySecond((server) => {
  if (Math.floor(server.now) % MINUTE) return;
  const treasure = treasureOf(server);
  const king = courtOf(server).posts[KING]?.uid ?? 0;
  const isTime = server.now > weekStart(server.now) + COMPUTER_KING_OPENS_AFTER;
  if (isComputerPlayer(king) && !treasure.opened && isTime) {
    for (let i = 0; i < COMPUTER_KING_SEARCHES; i++) searchTreasure(server);
    startTreasure(server);
  }
  clearTreasures(server);
});

// What players see of it

/** Request for the treasures on the field map. Clients receive the reply again when a new week begins. */
const TREASURES = 'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq';

renewWhenChanged(TREASURES, ({ now }) => weekStart(now));

on(TREASURES, (_request, { server }) => treasureInfo(server));

on('ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq', (_request, { server }) => {
  const { searches, moves } = treasureOf(server);
  return {
    season: seasonNumber(server),
    refreshTreasureNum: searches,
    refreshTreasureAreaNum: moves,
    ...kingsRecord(server),
  };
});

/** Who has found what in the treasures of this week and of earlier ones. */
on('ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq', (_request, { server }) => {
  const { treasure, opened, finds } = treasureOf(server);
  const thisWeeks = opened ? [{ season: seasonNumber(server), king: kingsName(server), treasure, opened, finds }] : [];
  return {
    treasureSeasonEventLog: [...treasureLogOf(server), ...thisWeeks].map((one) => ({
      kingPlayerName: one.king,
      season: one.season,
      treasureId: one.treasure,
      treasureOpenTime: milliseconds(one.opened),
      treasureEventLog: one.finds.map(({ text, values, time }) => ({
        languageId: text,
        content: values,
        createTime: milliseconds(time),
      })),
    })),
  };
});

const milliseconds = (seconds: number) => Math.floor(seconds * 1000);
