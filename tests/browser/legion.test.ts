import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL, SILVER, VIP_LEVEL } from '../../server/player/attributes';
import type { GameServer } from '../../server/core/GameServer';
import { legionOf, ofLegion } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { DAY, HOUR } from '../../src/core/day';
import { Game } from './Game';
import { whileRefused } from './whileRefused';
import { logInAs } from '../../server/testing/logInAs';

const NOTICE = '[color=#ff0000]Attack at dawn';

async function enter(server: GameServer, passport: string): Promise<[Game, Player]> {
  const player = logInAs(server, passport);
  Object.assign(attributesOf(player), { [LEVEL]: 20, [GOLD]: 5000, [VIP_LEVEL]: 3 });
  return [await Game.enter({ account: passport, gamePort: server.port }), player];
}

async function acceptWelcome(game: Game): Promise<void> {
  await game.click('LEGION_JOIN_TIP/btn_check');
  await game.click('LEGION_JOIN_TIP/btn_ok');
  await game.gone('LEGION_JOIN_TIP');
}

test('a player founds a legion; another joins it, gets a post, donates and is dismissed', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  // A legion that fights for the throne cannot dismiss members. Start two days later, when the war of the first day is
  // over.
  server.clockOffset += 2 * DAY;
  const [leader, anna] = await enter(server, 'Anna');
  await leader.click('gro_menu_down/Legion');
  await leader.click('LEGION_JOIN/btn_create');
  await leader.click('LEGION_CREATE_WND/text_title');
  await leader.page.keyboard.type('Wolves');
  await leader.page.keyboard.press('Tab');
  await leader.page.keyboard.type('wlv');
  await leader.click('LEGION_CREATE_WND/btn_ok');
  await leader.click('COMMON_DESCRIPTIONWINDOW/btn_close');
  const legion = legionOf({ server, player: anna })!;
  expect([legion.name, legion.tag, attributesOf(anna)[GOLD]]).toEqual(['Wolves', 'WLV', 4500]);

  await leader.click('LEGION_INFO_DLG/btn_notice');
  await leader.click('LEGION_INTERIOR_NOTICE/text_title');
  await leader.page.keyboard.type(NOTICE);
  await leader.click('LEGION_INTERIOR_NOTICE/btn_ok');
  await expect.poll(() => legion.notice).toBe(NOTICE);

  await leader.click('LEGION_INFO_DLG/tab_2');
  await leader.click('com_member/list_2');
  await leader.click('LegionApplyList/btn_approval');
  await leader.click('LegionApplyList/btn_limit');
  await expect.poll(() => legion.entry.approval).toBe(true);

  const [member, boris] = await enter(server, 'Boris');
  await member.click('gro_menu_down/Legion');
  await member.click('LEGION_JOIN/btn_list');
  await member.click(`legion_${legion.uid}/ckb_apply`);
  await leader.click(`applicant_${boris.uid}/btn_ok`);
  await acceptWelcome(member);
  const shown = await member.inPage('find', 'LEGION_INFO_DLG/text_notice');
  expect(shown?.text.replaceAll('\u2060', '')).toBe(NOTICE);

  // The leader gives the member a post (an office in the legion) and takes it back.
  await leader.click('com_member/list_0');
  await leader.click('list_zl_jy/seat_2');
  await leader.click('LEGION_MEMBER_JOBINFO/btn_choose');
  await leader.click(`member_${boris.uid}/btn_set`);
  await expect.poll(() => legion.members[boris.uid]).toMatchObject({ job: 3, kind: 1, site: 2 });
  await member.click('LEGION_JOB_CHANGE/btn_close');
  await leader.click('list_zl_jy/seat_2');
  await leader.click('COMMON_PLAYER_INFORMATION/btn_revoke');
  await leader.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => legion.members[boris.uid].job).toBe(4);
  await member.click('LEGION_JOB_CHANGE/btn_close');
  await leader.click('COMMON_PLAYER_INFORMATION/btn_close');
  // The leader can let contests decide which members get the posts (offices) of the legion.
  await leader.click('com_guanzhi/system_2');
  expect((await leader.at('COMMON_MESSAGEBOX/content')).text).toContain('Change to ');
  await leader.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => ofLegion(server, legion.uid, 'posts', () => ({ system: 0 })).system).toBe(2);

  // A refused donation costs nothing and shows no reward.
  const silver = attributesOf(boris)[SILVER];
  await member.click('LEGION_INFO_DLG/tab_4');
  await member.click('LEGION_INFO_DLG/skill_1');
  const donate = () => member.click('LEGION_SKILL_LEVELUP/btn_donate_0');
  await whileRefused(server, 'ProtoFaction_FactionDonateSkillReq', 0, donate);
  await donate();
  await expect.poll(() => legion.members[boris.uid].contribution).toBe(10);
  expect(attributesOf(boris)[SILVER]).toBe(silver - 4000);
  expect((await member.at('list_log/text_des')).text).toContain('4000 Silver');
  await member.click('LEGION_SKILL_LEVELUP/btn_close');

  // Members cannot be dismissed in their first hour or while the legion fights for the throne.
  server.clockOffset += HOUR;
  server.pushToAll('ProtoFactionKing_FactionKingGetFactionsInfoReq', { factions: {} });
  await leader.click('com_member/list_1');
  await leader.click(`member_${boris.uid}`);
  await leader.click('COMMON_PLAYER_INFORMATION/out_Regiment');
  await leader.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await member.gone('LEGION_INFO_DLG');
  expect(legionOf({ server, player: boris })).toBeNull();
});
