import { GameDataConfig } from '../../src/core/GameDataConfig';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { appendMessage, type ChatMessage, messagesOfChannel, queueMessage } from './chat';
import type { Context } from '../core/Context';
import { onAnswered } from '../core/handlers';
import { profileOf } from '../player/profile';
import { row } from '../core/tables';

const HERO_RECRUITED_NOTICE = 2001;
const BEST_POTENTIAL = 6;

/**
 * Shows a notice to all players, and adds it to the messages of the chat's system channel. `textParams` replace the
 * placeholders "{s1}", "{s2}", … of its text.
 */
function sendNoticeToAll(context: Context, noticeId: number, ...textParams: string[]): void {
  const { server, player, now } = context;
  const text = textParams.reduce(
    (title, value, i) => title.replace(`{s${i + 1}}`, () => value),
    row('NOTICE', noticeId)?.title ?? '',
  );
  const message: ChatMessage = {
    channelId: Channel.CHAT_TYPE_SYSTEM,
    messageId: 0,
    playerUid: 0,
    timestamp: Math.floor(now),
    text,
  };
  appendMessage(messagesOfChannel(server, Channel.CHAT_TYPE_SYSTEM), message);
  // The player himself receives the notice after the reply to his own request.
  context.pushAfter('ProtoChat_ChatPushNoticeReq', { noticeId, textParams });
  for (const other of server.everyone)
    if (other.player !== player) other.push('ProtoChat_ChatPushNoticeReq', { noticeId, textParams });
  queueMessage(server, message);
}

for (const draw of [
  'ProtoHero_HeroGetGenRecruitReq',
  'ProtoHero_HeroGoldOneRecruitReq',
  'ProtoHero_HeroGoldTenRecruitReq',
] as const) {
  onAnswered(draw, (context, _request, { rewardInfo }) => {
    for (const { itemType, itemId, owned } of rewardInfo ?? []) {
      const hero = itemType === GameDataConfig.COST_TYPE_HERO && !owned ? row('HERO', itemId!) : undefined;
      if (Number(hero?.potential) >= BEST_POTENTIAL)
        sendNoticeToAll(context, HERO_RECRUITED_NOTICE, profileOf(context.player).name, hero!.name);
    }
  });
}
