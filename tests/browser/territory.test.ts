import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL, SILVER } from '../../server/player/attributes';
import { cityById } from '../../server/cities/cities';
import { Context } from '../../server/core/Context';
import { openStages } from '../../server/campaign/campaign';
import { groupsOf, newGroup } from '../../server/troops/groups';
import { membershipOf } from '../../server/legion/legions';
import { foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { CONQUEST, teamOf } from '../../server/heroes/teams';
import { HOUR } from '../../src/core/day';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';
import { replyTo } from '../../server/testing/answerOf';

const CITY = 1;
/** At some other levels, missions could close the windows that the test opens. */
const LEVEL_WITHOUT_MISSIONS = 42;

test('a legion takes a city with an army from its barracks and collects its taxes', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const anna = logInAs(server, 'Anna');
  Object.assign(attributesOf(anna), { [LEVEL]: LEVEL_WITHOUT_MISSIONS });
  const legion = foundLegion(server, anna, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  const group = Object.assign(newGroup(anna, server.now), { heroes: teamOf(anna, CONQUEST) });
  groupsOf(anna).all[group.uid] = group;
  replyTo('ProtoFaction_FactionAssembleArmyReq', { groupUid: group.uid }, new Context(server, anna));
  // The player has already seen the welcome window.
  membershipOf(anna).welcomed = legion.uid;

  // The legion's map shows only land that its members have reached.
  openStages(anna, 3, 0);
  const game = await Game.open({ account: 'Anna', gamePort: server.port });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/Legion');
  // A window with advice for officers may cover the legion window: close it first.
  await game.leaveFor('LEGION_INFO_DLG/tab_1', 'COMMON_DESCRIPTIONWINDOW/btn_close');
  await game.click('LEGION_INFO_DLG/tab_1');
  // The frame on the small map moves to the city, and the large map shows that area.
  await game.click(`com_city${CITY}/com_bg`);
  await game.click('LegionMap/btn_see');
  await game.click(`com_city${CITY}/com_bg`);
  await game.click('LEGION_MAP_CITY_OPERATE_WND/btn_dispatch');
  // An update of the barracks may clear the choice of the army. So choose it again until the button can be tapped.
  await expect
    .poll(async () => {
      const isChosen = (await game.at('LEGION_MAP_CITY_DISPATCH_WND/btn_ok')).enabled;
      await game.click(`LEGION_MAP_CITY_DISPATCH_WND/${isChosen ? 'btn_ok' : 'army_1'}`);
      return isChosen;
    })
    .toBe(true);
  // The garrison recovers with time: remove it just before the attack.
  city.garrison = 0;
  await game.click('COMMON_MESSAGEBOX/butn_cancel_ltx');
  // A message shows how many armies have set out.
  await game.at('COMMON_PROMPT_TEXT');
  await expect.poll(() => city.owner).toBe(legion.uid);

  server.clockOffset += 3 * HOUR;
  const silver = attributesOf(anna)[SILVER];
  await game.click('LEGION_MAP_CITY_DISPATCH_WND/btn_close');
  await game.click('com_map/btn_harvest');
  await game.click('com_item1/btn_get');
  await expect.poll(() => attributesOf(anna)[SILVER]).toBeGreaterThan(silver);
});
