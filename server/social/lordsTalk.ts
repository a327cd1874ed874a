import { MINUTE } from '../../src/core/day';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { row } from '../core/tables';
import type { Player } from '../core/Player';
import { anyLord, lordsDo, type Moment } from '../lords/lords';
import { append, lineOf, openChannel, tellSoon } from './chat';

const FIRST_TEXT = 4540001;
/** Their number is no part of a day, so that nobody reads the same at the same time each day. */
const TEXTS = 50;
const PAUSE = 15 * MINUTE;

/** The first lord keeps the time, whoever talks. */
const TIMEKEEPERS = 1;

function talk(_lord: Player, { server, now, random }: Moment): void {
  const talker = anyLord(server, random)!;
  const text = row('LANGUAGE', FIRST_TEXT + (Math.floor(now / PAUSE) % TEXTS))!.name;
  const channelId = Channel.CHAT_TYPE_WORLD;
  const line = lineOf({ server, player: talker, now }, { channelId, text });
  append(openChannel(server, channelId), line);
  tellSoon(server, line);
}

lordsDo(PAUSE, talk, TIMEKEEPERS);
