import type { GameServer } from '../core/GameServer';
import { type Legion, ofLegion } from './legions';
import { onMembers } from './membership';
import { onGreeting, sendToLegion } from './legionMessages';
import { profileOf } from '../player/profile';
import { legionRankOf } from './legion';
import { translate } from '../core/translation';
// Its listener for new members runs before the one below: a player's other applications are withdrawn first.
import './legionEntry';

// The legion's journal, a log of its events such as "Anna has joined.", and its list of the gifts that members have
// brought. Members receive both when they log in, and again after each new entry.

const KEPT_ENTRIES = 60;

/** Journal, gifts and the last invitation of a legion. Both lists have the newest entry first. */
export const affairsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'affairs', () => ({
    /** "milliseconds&text" */
    journal: [] as string[],
    /** "id of a text,first value,second value" */
    gifts: [] as string[],
    /** When the legion may invite players in the chat again, in server seconds. */
    recruited: 0,
  }));

/** Adds an entry to the legion's journal. */
export function writeJournal(server: GameServer, legion: Legion, text: string): void {
  const affairs = affairsOf(server, legion);
  affairs.journal = [`${Math.floor(server.now) * 1000}&${text}`, ...affairs.journal].slice(0, KEPT_ENTRIES);
  sendAffairs(server, legion);
}

/** Adds an entry to the list of gifts. `text` is the id of a text, `values` are the values for its placeholders. */
export function writeGift(server: GameServer, legion: Legion, text: number, ...values: string[]): void {
  const affairs = affairsOf(server, legion);
  affairs.gifts = [[text, ...values].join(','), ...affairs.gifts].slice(0, KEPT_ENTRIES);
  sendAffairs(server, legion);
}

const affairsInfo = (server: GameServer, legion: Legion) => {
  const { journal: logs, gifts: giftLogs } = affairsOf(server, legion);
  return { logs, giftLogs, rank: legionRankOf(server, legion) };
};

function sendAffairs(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionInteriorInfoReq', affairsInfo(server, legion)),
  );
}

onGreeting((context, legion) =>
  context.push('ProtoFaction_FactionInteriorInfoReq', affairsInfo(context.server, legion)),
);
onMembers({
  entered: (server, legion, player) =>
    writeJournal(server, legion, translate('{s1} has joined.', profileOf(player).name)),
  left: (server, legion, player) => writeJournal(server, legion, translate('{s1} has left.', profileOf(player).name)),
});
