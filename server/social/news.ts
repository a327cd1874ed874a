import { GameDataConfig } from '../../src/core/GameDataConfig';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { appendLine, type Line, openChannel, queueLine } from './chat';
import type { Context } from '../core/Context';
import { onAnswered } from '../core/handlers';
import { profileOf } from '../player/profile';
import { row } from '../core/tables';

const HERO_CALLED = 2001;
const BEST_GRADE = 6;

/** Everybody reads it at once, and later among the lines of the system. */
function announce(context: Context, noticeId: number, ...textParams: string[]): void {
  const { server, player, now } = context;
  const text = textParams.reduce(
    (title, value, i) => title.replace(`{s${i + 1}}`, () => value),
    row('NOTICE', noticeId)?.title ?? '',
  );
  const line: Line = {
    channelId: Channel.CHAT_TYPE_SYSTEM,
    messageId: 0,
    playerUid: 0,
    timestamp: Math.floor(now),
    text,
  };
  appendLine(openChannel(server, Channel.CHAT_TYPE_SYSTEM), line);
  context.pushAfter('ProtoChat_ChatPushNoticeReq', { noticeId, textParams });
  for (const other of server.everyone)
    if (other.player !== player) other.push('ProtoChat_ChatPushNoticeReq', { noticeId, textParams });
  queueLine(server, line);
}

for (const draw of [
  'ProtoHero_HeroGetGenRecruitReq',
  'ProtoHero_HeroGoldOneRecruitReq',
  'ProtoHero_HeroGoldTenRecruitReq',
] as const) {
  onAnswered(draw, (context, _request, { rewardInfo }) => {
    for (const { itemType, itemId, owned } of rewardInfo ?? []) {
      const hero = itemType === GameDataConfig.COST_TYPE_HERO && !owned ? row('HERO', itemId!) : undefined;
      if (Number(hero?.potential) >= BEST_GRADE)
        announce(context, HERO_CALLED, profileOf(context.player).name, hero!.name);
    }
  });
}
