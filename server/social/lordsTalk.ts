import { DAY } from '../../src/core/day';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { row } from '../core/tables';
import { lordsDo } from '../lords/lords';
import { FIRST_LORD } from '../lords/uids';
import { append, lineOf, openChannel, tellSoon } from './chat';

const FIRST_TEXT = 4540001;
const TEXTS = 15;
/** One lord of so many likes to talk: a distance that brings each of them another beginning of a name. */
const LISTENERS = 411;
const FIRST_TALKER = 137;

lordsDo(DAY, (lord, { server, now }) => {
  const talker = (lord.uid - FIRST_LORD - FIRST_TALKER) / LISTENERS;
  if (!Number.isInteger(talker)) return;
  // Five lords say everything in three days.
  const text = row('LANGUAGE', FIRST_TEXT + ((5 * Math.floor(now / DAY) + talker) % TEXTS))!.name;
  const channelId = Channel.CHAT_TYPE_WORLD;
  const line = lineOf({ server, player: lord, now }, { channelId, text });
  append(openChannel(server, channelId), line);
  tellSoon(server, line);
});
