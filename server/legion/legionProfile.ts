/*
 * Handles requests that change how a legion appears to its members and to other players. Each
 * handler gets the legion from `needLegion` with its own key, changes the legion or its affairs,
 * and passes the new state on with `sendLegionInfo`. Flag and name are also part of the list for
 * all players, so changing them calls `sendLegionInfoToAll` too.
 */
import { Text } from '../../src/core/texts';
import { NAME_PRICE, NOTICE_LENGTH } from '../../src/legion/rules';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { GOLD } from '../player/attributes';
import { courtOf } from '../court/court';
import { appendMessage, chatMessageOf, messagesOfChannel, queueMessage } from '../social/chat';
import { on } from '../core/handlers';
import { needLegion } from './legions';
import { onLegionInfo } from './legionMessages';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { sendLegionInfo } from './legion';
import { sendLegionInfoToAll } from './legionList';
import { needFlag, needName } from './legionEntry';
import { affairsOf } from './legionJournal';

// How officers present their legion: its notice for members, its flag and its name, and a message in the world chat
// that invites players to join.

const SECONDS_BETWEEN_INVITATIONS = 3600;
/** Id of the invitation among the texts of the chat. */
const INVITATION_LINE = 1;

on('ProtoFaction_FactionSetNoticeReq', ({ notice }, context) => {
  const legion = needLegion(context, 'memo');
  // Spreading the text splits it by code points, so the cut at `NOTICE_LENGTH` can't halve an
  // emoji's surrogate pair.
  legion.notice = [...notice.trim()].slice(0, NOTICE_LENGTH).join('');
  need(legion.notice);
  sendLegionInfo(context.server, legion);
  return { notice: legion.notice };
});

on('ProtoFaction_FactionSetFlagReq', ({ iconStr }, context) => {
  const legion = needLegion(context, 'flag');
  needFlag(iconStr, courtOf(context.server).legion === legion.uid);
  legion.flag = iconStr;
  sendLegionInfo(context.server, legion);
  // The result can be ignored: less than three seconds after the last list, the server is only
  // marked, and `everySecond` sends the list later.
  sendLegionInfoToAll(context.server);
  return { iconStr };
});

on('ProtoFaction_FactionRenameReq', (request, context) => {
  const { server } = context;
  const legion = needLegion(context, 'changename');
  const { name, tag } = needName(server, request.name, request.iconName, legion.uid);
  // Paid after `needName`, so that a refused name costs nothing, and before the legion takes the
  // new name.
  pay(context, `${ITEM}:${GOLD}:${NAME_PRICE}`);
  Object.assign(legion, { name, tag });
  sendLegionInfo(server, legion);
  sendLegionInfoToAll(server);
  return { name, iconName: tag };
});

onLegionInfo(({ server }, legion) => ({ lastRecruitTime: affairsOf(server, legion).recruited }));

on('ProtoFaction_FactionRecruitReq', (_request, context) => {
  const { server, now } = context;
  const legion = needLegion(context, 'worldInvite');
  const affairs = affairsOf(server, legion);
  need(affairs.recruited <= now, Text.LIMIT_OF_TODAY);
  // Holds when the next invitation is allowed, not when the last was sent: at 1000.7 it becomes
  // 4600, and requests are refused until then. Clients receive this value as `lastRecruitTime`.
  affairs.recruited = Math.floor(now) + SECONDS_BETWEEN_INVITATIONS;
  const invitation = chatMessageOf(context, {
    channelId: Channel.CHAT_TYPE_WORLD,
    text: '',
    lineId: INVITATION_LINE,
    lineValue: String(legion.uid),
    params: [`[${legion.tag}]${legion.name}`],
  });
  appendMessage(messagesOfChannel(server, Channel.CHAT_TYPE_WORLD), invitation);
  queueMessage(server, invitation);
  sendLegionInfo(server, legion);
  return { lastRecruitTime: affairs.recruited };
});
