/*
 * Supplies the sample for the chat window. lines() empties the chat and then feeds messages one by
 * one through say(), which hands them to ChatLogic as if they had arrived from the server. The
 * window opens on the world channel, but the system channel and a private talk are filled as well.
 */
import { decode } from '../../../src/proto/codec';
import { ChatLogic } from '../../../src/social/ChatLogic';
import { ChatTypeInterface as Channel } from '../../../src/social/ChatTypeInterface';
import { CharData } from '../../../src/player/CharData';
import type { PanelSamples } from '../panels';

const TALK = 1001;

function say(channelId: number, sender: number, name: string, text: string, more: object = {}): void {
  // The id is one above the highest in that channel, so messages must be added in reading order.
  const messageId = BigInt(ChatLogic.data.getMaxChatID(channelId) + 1);
  // Spreading more last lets a caller add or override fields. The icon follows from the sender:
  // 901 gives 1001 + 1, so '1002:0'.
  const line = Object.assign(decode('ProtoChat.ChatMessage', new Uint8Array()), {
    channelId,
    messageId,
    timestamp: 1_700_000_000n,
    playerUid: BigInt(sender),
    name,
    icon: `${1001 + (sender % 5)}:0`,
    text,
    ...more,
  });
  ChatLogic.recvSendInfo({ chatMessages: [line] });
}

function lines(): void {
  // Without this, opening the panel again would append the same lines a second time.
  ChatLogic.inst.clearData();
  const me = CharData.playerUid;
  say(Channel.CHAT_TYPE_WORLD, 900, 'Kenji', 'Good morning, lords!');
  say(
    Channel.CHAT_TYPE_WORLD,
    901,
    'Wei Lan',
    'Who has cleared {c_3} already? I fail at the last gate every time, whatever I try.',
    { vipLv: 3 },
  );
  say(Channel.CHAT_TYPE_WORLD, me, 'Leandros', 'Take spears.');
  say(Channel.CHAT_TYPE_WORLD, 900, 'Kenji', '', { lineId: 4, lineValue: '900:501:1004:2:30:5:4', params: ['Kenji'] });
  say(
    Channel.CHAT_TYPE_WORLD,
    me,
    'Leandros',
    'And an archer behind them, then the gate at Thornwall falls as well. It took me three days to find out.',
  );
  // The last part of lineValue is a time 1800 seconds ahead of the game clock, so it still lies in
  // the future when the panel opens.
  say(Channel.CHAT_TYPE_WORLD, 901, 'Wei Lan', '', {
    lineId: 96,
    lineValue: `1,3:20078:4,3:20121:1,${Math.floor(CharData.time) + 1800}`,
    params: ['Wei Lan'],
  });
  say(Channel.CHAT_TYPE_SYSTEM, 0, '', 'The server is open. Be kind to one another.');
  say(TALK, 901, 'Wei Lan', 'Thank you for the advice!', { receiverUid: BigInt(me) });
}

export const panels: PanelSamples = {
  CHAT_WND: () => {
    lines();
    return { tab: Channel.CHAT_TYPE_WORLD };
  },
};
