import { MINUTE } from '../../src/core/day';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { row } from '../core/tables';
import type { Player } from '../core/Player';
import { anyComputerPlayer, addHabit, type Moment } from '../lords/lords';
import { appendLine, chatLineOf, openChannel, queueLine } from './chat';

const FIRST_TEXT = 4540001;
/** Their number is no part of a day, so that nobody reads the same at the same time each day. */
const TEXTS = 50;
const PAUSE = 15 * MINUTE;

/** The first lord keeps the time, whoever talks. */
const TIMEKEEPERS = 1;

function talk(_lord: Player, { server, now, random }: Moment): void {
  const talker = anyComputerPlayer(server, random)!;
  const text = row('LANGUAGE', FIRST_TEXT + (Math.floor(now / PAUSE) % TEXTS))!.name;
  const channelId = Channel.CHAT_TYPE_WORLD;
  const line = chatLineOf({ server, player: talker, now }, { channelId, text });
  appendLine(openChannel(server, channelId), line);
  queueLine(server, line);
}

addHabit(PAUSE, talk, TIMEKEEPERS);
