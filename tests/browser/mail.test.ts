import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../../server/main';
import { Game } from './Game';

const LETTER = '[color=#ff0000]Meet me</a> at the ford';

test('a player writes a mail from the rankings, and the other reads exactly that text', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const enter = (account: string) => Game.enter({ account, gamePort: server.port });
  const reader = await enter('Anneke');
  const writer = await enter('Wulf');
  await writer.click(await writer.showIcon('rank'));
  // The ranking shows the names of players only after its data has arrived.
  await expect.poll(async () => (await writer.inPage('find', 'rank1/textname'))?.text).toBe('Lord 10001');
  await writer.click('TOTAL_RANK/rank1/com_slot');
  await writer.click('COMMON_PLAYER_INFORMATION/email_send');
  await writer.click('MAIL_WRITE_WND/input_content');
  await writer.page.keyboard.type(LETTER);
  await writer.click('MAIL_WRITE_WND/btn_ok');
  await writer.gone('MAIL_WRITE_WND');

  await reader.click('com_player_head/mail');
  // Mails from players are on the first tab, the welcome mail on another.
  await reader.click('MAIL_WND/mail_row');
  await reader.at('MAIL_DES_WND/btn_write_mail');
  const shown = await reader.inPage('find', 'MAIL_DES_WND/text_content');
  expect(shown?.text.replaceAll('\u2060', '')).toBe(LETTER);
});
