import { MINUTE } from '../../src/core/day';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { row } from '../core/tables';
import { anyLord, lordsDo } from '../lords/lords';
import { FIRST_LORD } from '../lords/uids';
import { append, lineOf, openChannel, tellSoon } from './chat';

const FIRST_TEXT = 4540001;
/** Their number is no part of a day, so that nobody reads the same at the same time each day. */
const TEXTS = 50;
const PAUSE = 15 * MINUTE;

lordsDo(PAUSE, (lord, { server, now, random }) => {
  // The first lord keeps the time, whoever talks.
  const talker = lord.uid === FIRST_LORD ? anyLord(server, random) : null;
  if (!talker) return;
  const text = row('LANGUAGE', FIRST_TEXT + (Math.floor(now / PAUSE) % TEXTS))!.name;
  const channelId = Channel.CHAT_TYPE_WORLD;
  const line = lineOf({ server, player: talker, now }, { channelId, text });
  append(openChannel(server, channelId), line);
  tellSoon(server, line);
});
