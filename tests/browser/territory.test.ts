import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL, SILVER } from '../../server/player/attributes';
import { cityById } from '../../server/cities/cities';
import { Context } from '../../server/core/Context';
import { openStages } from '../../server/campaign/campaign';
import { groupsOf, newGroup } from '../../server/troops/groups';
import { handlerOf } from '../../server/core/handlers';
import { foundLegion, membershipOf } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import { CONQUEST, teamOf } from '../../server/heroes/teams';
import { HOUR } from '../../src/core/day';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

const CITY = 1;
/** No mission that is reached closes the windows of whoever has it. */
const UNDISTURBED = 42;

test('a legion takes a city from its barracks and levies it', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const anna = server.login({} as never, { passport: 'Anna', password: 'secret' } as never)!;
  Object.assign(attributesOf(anna), { [LEVEL]: UNDISTURBED });
  withoutOffers(anna);
  const legion = foundLegion(server, anna, { name: 'Wolves', tag: 'WLV', flag: '1100:1:#ffffff' });
  const city = cityById(server, CITY)!;
  const group = Object.assign(newGroup(anna, server.now), { heroes: teamOf(anna, CONQUEST) });
  groupsOf(anna).all[group.uid] = group;
  handlerOf('ProtoFaction_FactionAssembleArmyReq')!({ groupUid: group.uid } as never, new Context(server, anna));
  // She has read the welcome.
  membershipOf(anna).welcomed = legion.uid;

  // The map shows as much land as the members have seen.
  openStages(anna, 3, 0);
  const game = await Game.open({ account: 'Anna', gamePort: server.port });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/Legion');
  // Officers learn what they can do, unless there are missions to tell of.
  await game.leaveFor('LEGION_INFO_DLG/tab_1', 'COMMON_DESCRIPTIONWINDOW/btn_close');
  await game.click('LEGION_INFO_DLG/tab_1');
  // The viewfinder goes to the city, and the large map shows what it frames.
  await game.click(`com_city${CITY}/com_bg`);
  await game.click('LegionMap/btn_see');
  await game.click(`com_city${CITY}/com_bg`);
  await game.click('LEGION_MAP_CITY_OPERATE_WND/btn_dispatch');
  // News of the barracks may take the choice back.
  await expect
    .poll(async () => {
      const isChosen = (await game.at('LEGION_MAP_CITY_DISPATCH_WND/btn_ok')).enabled;
      await game.click(`LEGION_MAP_CITY_DISPATCH_WND/${isChosen ? 'btn_ok' : 'army_1'}`);
      return isChosen;
    })
    .toBe(true);
  // Guards come back with time.
  city.garrison = 0;
  await game.click('COMMON_MESSAGEBOX/butn_cancel_ltx');
  // How many armies have set out.
  await game.at('COMMON_PROMPT_TEXT');
  await expect.poll(() => city.owner).toBe(legion.uid);

  server.clockOffset += 3 * HOUR;
  const silver = attributesOf(anna)[SILVER];
  await game.click('LEGION_MAP_CITY_DISPATCH_WND/btn_close');
  await game.click('com_map/btn_harvest');
  await game.click('com_item1/btn_get');
  await expect.poll(() => attributesOf(anna)[SILVER]).toBeGreaterThan(silver);
});
