import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { Game } from './Game';

const MESSAGE = 'Who holds Millbrook? [color=#ff0000]Me</a>';

test("two players receive each other's messages at once, in the main interface and in the chat window", async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const enter = (account: string) => Game.enter({ account, gamePort: server.port });
  const reader = await enter('Anneke');
  const writer = await enter('Wulf');
  await writer.click('gro_chat/btn_chat');
  await writer.click('CHAT_WND/text_input');
  await writer.page.keyboard.type(MESSAGE);
  await writer.click('CHAT_WND/btn_send');
  await writer.at('CHAT_WND/ChatItemOwn');

  await reader.at('gro_chat/text_content');
  await reader.click('gro_chat/btn_chat');
  const shown = await reader.at('CHAT_WND/ChatItem/text_content');
  expect(shown.text.replaceAll('\u2060', '')).toContain('[color=#ff0000]Me</a>');
  await reader.click('CHAT_WND/text_input');
  await reader.page.keyboard.type('You do');
  await reader.page.keyboard.press('Enter');
  expect((await writer.at('CHAT_WND/ChatItem/text_content')).text).toBe('You do');
  await reader.click('CHAT_WND/ChatItem/com_head');
  await reader.at('COMMON_PLAYER_INFORMATION');
});
