import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL, POWER, VIP_LEVEL } from '../../server/player/attributes';
import { Context } from '../../server/core/Context';
import { courtOf, postOf } from '../../server/court/court';
import { crownKing } from '../../server/court/coronation';
import { membershipOf } from '../../server/legion/legions';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { bagOf, countInBag } from '../../server/player/rewards';
import { officeOf } from '../../server/cities/seats';
import { Store } from '../../server/core/Store';
import { answerOf } from '../../server/testing/answerOf';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

const KING = 1;
const CHANCELLOR = 2;
const SEALS = 20880;

test('a king appoints a chancellor, gives him a gift, and improves an ability of the court', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedKing = store.login('arthur', 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(savedKing), { [LEVEL]: 40, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  bagOf(savedKing)[SEALS] = 20;
  const { uid } = savedKing;
  const savedOfficer = store.login('merlin', 'secret', WEDNESDAY)!;
  attributesOf(savedOfficer)[POWER] = 200_000;
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const king = server.playerByUid(uid)!;
  server.standings.updatePlayer(server.playerByUid(savedOfficer.uid)!);
  const legion = { name: 'Table', iconName: 'TBL', iconStr: '1100:1:#ffffff' };
  answerOf('ProtoFaction_FactionCreateReq', legion, new Context(server, king));
  courtOf(server).legion = membershipOf(king).legion;
  crownKing(server);
  expect(postOf(server, uid)).toBe(KING);

  const game = await Game.open({ account: 'arthur', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  await game.inPage('showPanel', 'PALACE_MAIN');
  await game.click('PALACE_MAIN/function_101310');
  await game.click('PALACE_VISIT/btn_minister');
  await game.click(`COMMON_MINISTER/post_${CHANCELLOR}/btn_set`);
  await game.click(`COMMON_MINISTER_FILTER/lord_${savedOfficer.uid}/btn_set`);
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => postOf(server, savedOfficer.uid)).toBe(CHANCELLOR);
  await game.click('COMMON_MINISTER/btn_close');

  await game.click('PALACE_VISIT/btn_gift');
  await game.click(`PALACE_VISIT_INPUT_LIST/officer_${savedOfficer.uid}`);
  await game.click('PALACE_VISIT_INPUT_LIST/btn_gift');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => officeOf(server.playerByUid(savedOfficer.uid)!).rank).toBe(102);
  await game.click('PALACE_VISIT_INPUT_LIST/btn_close');
  await game.click('PALACE_VISIT/btn_close');

  await game.click('PALACE_MAIN/function_101320');
  await game.click('PALACE_MINSTER_INFORMATION/btn_open');
  await game.click('PALACE_MINSTER_INFORMATION/btn_go');
  await game.click('PALACE_MINSTER_INFORMATION_STARUP/btn_up');
  await expect.poll(() => countInBag(king, SEALS)).toBe(0);
  await game.at('PALACE_MINSTER_INFORMATION_RESULT');
});
