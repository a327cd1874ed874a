import { GameEventManager } from '../../core/GameEventManager';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { ChatLogic } from '../../social/ChatLogic';
import { SentMessage } from '../../social/Drafts';
import { LINES } from './bossRules';

// Chat of the players who fight the world boss.

const { API } = Proto;

/** Key of the player's unsent chat line at the world boss. */
export const AT_WORLD_BOSS = 'world boss';

/** Credit in seconds that the player had left after his last line, and the time at which he sent it. */
let BChatTotalTime = NaN;
let BChatBeforeTime = 0;

/**
 * Sends a chat line. The player can send a few lines at once, then only one from time to time: each line costs credit,
 * which grows by 1 a second. Returns false if it is too early.
 */
export function sendWorldBossSendBulletChat(content: string): boolean {
  const now = CharData.time;
  const fullCredit = numberSetting(LINES.most);
  // Before his first line, the player has the full credit.
  const credit = Number.isNaN(BChatTotalTime)
    ? fullCredit
    : Math.min(fullCredit, BChatTotalTime + now - BChatBeforeTime);
  const creditLeft = credit - numberSetting(LINES.cost);
  if (creditLeft < 0) {
    prompt(LINES.tooFast);
    return false;
  }
  BChatTotalTime = creditLeft;
  BChatBeforeTime = now;
  return Requests.send(
    API.ProtoWorldBoss_WorldBossSendBulletChatReq,
    { content },
    // If the line does not reach the server, the player finds it in the input field again.
    { context: new SentMessage(AT_WORLD_BOSS, content) },
  );
}

export function recvWorldBossSendBulletChat(reply: Reply<'ProtoWorldBoss_WorldBossSendBulletChatReq'>): void {
  ChatLogic.typedArrived();
  if (reply.content) GameEventManager.eventMsg(API.ProtoWorldBoss_WorldBossSendBulletChatReq, reply);
}
