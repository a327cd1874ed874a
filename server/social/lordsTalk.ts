import { MINUTE } from '../../src/core/day';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { existingRow } from '../core/tables';
import { addHabit } from '../lords/lords';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { appendMessage, chatMessageOf, messagesOfChannel, queueMessage } from './chat';

// Computer players write in the chat from time to time.

const FIRST_TEXT = 4540001;
/**
 * Number of chat texts, which are sent in turn. The number of messages a day is no multiple of it: otherwise players
 * would read the same text at the same time every day.
 */
const TEXTS = 50;
const SECONDS_BETWEEN_MESSAGES = 15 * MINUTE;

/**
 * Only the first computer player has this habit, so that a message appears once per interval. Any of them may be its
 * author.
 */
const PLAYERS_WITH_HABIT = 1;

addHabit(
  SECONDS_BETWEEN_MESSAGES,
  (_lord, { server, now, random }) => {
    const author = anyComputerPlayer(server, random)!;
    const text = existingRow('LANGUAGE', FIRST_TEXT + (Math.floor(now / SECONDS_BETWEEN_MESSAGES) % TEXTS)).name;
    const channelId = Channel.CHAT_TYPE_WORLD;
    const message = chatMessageOf({ server, player: author, now }, { channelId, text });
    appendMessage(messagesOfChannel(server, channelId), message);
    queueMessage(server, message);
  },
  PLAYERS_WITH_HABIT,
);
