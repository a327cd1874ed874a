import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL, STAMINA } from '../../server/player/attributes';
import { canStand, isPeaceful, placeOfArea, TREASURE } from '../../server/field/land';
import { type March, placeAt } from '../../server/field/March';
import { MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { marchesOf } from '../../server/field/marches';
import { saveMarch } from '../../server/field/marchUpdates';
import { isWatching, unwatchField } from '../../server/field/fieldWatchers';
import { homeOf, OWN_REALM, REALMS } from '../../server/field/realms';
import { changeSite, siteKindOf, sitesOf } from '../../server/field/sites';
import { walk } from '../../server/field/marchWays';
import { newMarch } from '../../server/field/marchTeams';
import { type GameServer, WEDNESDAY } from '../../server/core/GameServer';
import { groupsOf, newGroup, sendGroup } from '../../server/troops/groups';
import { heroesOf } from '../../server/heroes/heroes';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { profileOf } from '../../server/player/profile';
import { changePlayer } from '../../server/core/reach';
import { give, countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { cellCentre, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

const FIELD_MAP_LEVEL = 12;
const WOOD = 10004;
const BANNER = 40025;
const WEAKEST_ROBBERS = 2001;

/** Starts a server with these accounts. Each player has a troop group that can march on the field map. */
async function startWithGroups(...accounts: string[]) {
  const data = dataFolder();
  const store = new Store(data);
  const uids = accounts.map((account) => {
    const player = store.login(account, 'secret', WEDNESDAY)!;
    attributesOf(player)[LEVEL] = FIELD_MAP_LEVEL;
    const team = Object.keys(heroesOf(player)).slice(0, 3);
    const group = Object.assign(newGroup(player, WEDNESDAY), {
      name: 'Foresters',
      heroes: [...team, -1, -1, -1].join(','),
    });
    groupsOf(player).all[group.uid] = group;
    return player.uid;
  });
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  return { server, players: () => uids.map((uid) => server.playerByUid(uid)!) };
}

async function openFieldMap(account: string, gamePort: number, size = {}): Promise<Game> {
  const game = await Game.enter({ account, gamePort, ...size });
  await game.click('gro_menu_down/ChangeScene');
  await game.click('btn_rightmovezc');
  await game.dismiss('RMAP_PLAY_TIPS/btn_clsoe');
  return game;
}

/**
 * Taps the team's row in the panel until the map follows the team. The row ignores taps while the march is loading;
 * before that, a tap would offer to send a team.
 */
async function followTeam(game: Game): Promise<void> {
  await game.at('RMAP_MARCHING_PANEL/btn_Less');
  await game.leaveFor('RMAP_MARCHING_FOLLOW_INFO/btn_detailed', 'RMAP_MARCHING_PANEL/btn_click');
}

/**
 * Puts the player's team on a cell of the field map. With `realm`, the team belongs to a player of the server with this
 * id.
 */
function stationTeam(server: GameServer, player: Player, target: Point, realm?: number): March {
  const [group] = Object.values(groupsOf(player).all);
  const march = newMarch(player, group, target, server.now);
  Object.assign(march, { at: cellCentre(target.x, target.y), target, homeCell: placeOfArea(homeOf(OWN_REALM)) });
  if (realm) Object.assign(march, { group: 0, leader: { ...march.leader, server: realm } });
  else sendGroup(server, player, group, { state: HeroState.RMAP, second: HeroCityWarState.RMAP });
  return saveMarch(server, march, { status: MarchStatus.STATIONED, until: 0 });
}

test('a team marches to wood on the field map and brings it home; the map shows it where the server has it, also after a reconnect', async () => {
  const { server, players } = await startWithGroups('ranger');
  const player = () => players()[0];
  const march = () => marchesOf(server, player())[0];

  const game = await openFieldMap('ranger', server.port);
  await game.click('Btn_Showcan');
  await game.click('RMAP_SHOW_COLLECTIONINFO/btn_log');
  await game.click('RMAP_MEMORABILIA/btn_close');
  await game.click('RMAP_SHOW_COLLECTIONINFO/btn_close');
  await game.click('gro_rmap_left/icon_hl_search');
  await game.click(`RMAP_SHOW_EXPLORE/kind_${WOOD}`);
  await game.click('RMAP_SHOW_EXPLORE/btn_search');
  await game.click(`RMAP_SHOW_EXPLORE/kind_${ElementType.MONSTER}`);
  await game.click('RMAP_SHOW_EXPLORE/btn_ShowRes');
  await game.click('COMMON_DESCRIPTIONWINDOW/btn_close');
  await game.click('RMAP_FIELD_INFO/Btn_collect');
  await game.click('COMMON_GROUP_DISPATCH/btn_item1');
  await game.click('COMMON_DESCRIPTIONWINDOW/btn_close');

  const isDrawnWhereServerSays = async () => {
    const drawn = await game.inPage('drawnMarch');
    const place = drawn && placeAt(march(), drawn.time);
    return !!place && Math.hypot(drawn.x - place.x, drawn.y - place.y) < 2;
  };
  await followTeam(game);
  await expect.poll(isDrawnWhereServerSays).toBe(true);
  // Make the server forget who watches the field map, as after a restart. The client must register again when it
  // reconnects.
  unwatchField(player());
  server.cutAll();
  await expect.poll(() => isWatching(player(), TREASURE)).toBe(true);
  await expect.poll(isDrawnWhereServerSays).toBe(true);

  server.clockOffset += march().until - server.now;
  await expect.poll(() => march().status).toBe(MarchStatus.COLLECTS);
  server.clockOffset += 60;
  const before = countInBag(player(), WOOD);
  await game.click('RMAP_MARCHING_PANEL/btn_Less');
  await expect.poll(() => march().status).toBe(MarchStatus.RETURNS);
  server.clockOffset += march().until - server.now;
  await expect.poll(() => countInBag(player(), WOOD)).toBeGreaterThan(before);
});

test('a team dragged from its list beats robbers; an enemy march raises the alarm until the team uses a banner', async () => {
  const { server, players } = await startWithGroups('hunter', 'raider');
  const game = await openFieldMap('hunter', server.port);
  const [hunter, raider] = players();
  const home = placeOfArea(homeOf(OWN_REALM));
  const distanceFromHome = ({ x, y }: Point) => Math.hypot(2 * (x - home.x), y - home.y);
  const [[lair, camp]] = Object.entries(sitesOf(server))
    .filter(([, site]) => siteKindOf(site) === ElementType.MONSTER)
    .map(([key]) => [Number(key), cellOfKey(Number(key))] as const)
    .map(
      ([key, cell]) => [key, neighbours(cell.x, cell.y).find((next) => canStand(next) && !isPeaceful(next))] as const,
    )
    .filter((entry): entry is [number, Point] => !!entry[1])
    .sort((a, b) => distanceFromHome(a[1]) - distanceFromHome(b[1]));
  changeSite(server, lair, { id: WEAKEST_ROBBERS });
  const march = stationTeam(server, hunter, camp);
  const stamina = countInBag(hunter, STAMINA);

  await followTeam(game);
  const row = await game.ready('RMAP_MARCHING_PANEL/btn_click');
  const robbers = cellOfKey(lair);
  const target = await game.inPage('cellOnPage', robbers.x, robbers.y);
  await game.page.mouse.move(row.x, row.y);
  await game.page.mouse.down();
  await game.page.mouse.move((row.x + target.x) / 2, (row.y + target.y) / 2, { steps: 5 });
  await game.page.mouse.move(target.x, target.y, { steps: 5 });
  await game.at('RMAP_DRAG_HINT/RMapDragHint');
  await game.page.mouse.up();
  await expect.poll(() => sitesOf(server)[lair]).toBeUndefined();
  expect(countInBag(hunter, STAMINA)).toBeLessThan(stamina);

  Object.assign(march, { target: camp, at: cellCentre(camp.x, camp.y) });
  saveMarch(server, march, { status: MarchStatus.STATIONED, until: 0, fight: null });
  const enemy = stationTeam(server, raider, home, REALMS[1]);
  walk(server, enemy, march.at, server.now, { target: camp });
  await game.at('COMMON_WARNEFFECT/lod_warning');
  changePlayer(server, hunter, (context) => give(context, `3:${BANNER}:1`));
  await followTeam(game);
  await game.click('RMAP_MARCHING_FOLLOW_INFO/btn_protection');
  await game.click('RMAP_TEAM_PROTECT/btn_OK');
  await game.gone('COMMON_WARNEFFECT/lod_warning');
  expect(march.coverUntil).toBeGreaterThan(server.now);
});

test('on a small phone the interface fits the screen, the return button is not covered, and names are plain text', async () => {
  const NAME = '[b]<i>Scout</i>[/b]';
  const size = { width: 667, height: 375 };
  const { server, players } = await startWithGroups('scout');
  profileOf(players()[0]).name = NAME;
  const game = await openFieldMap('scout', server.port, size);
  const { x, y } = placeOfArea(homeOf(OWN_REALM));
  stationTeam(server, players()[0], neighbours(x, y)[0]);
  expect((await game.at('com_MarchingUp/text_name')).text).toBe(NAME);
  for (const part of [
    'icon_hl_search',
    'lod_PosBack',
    'ChangeScene',
    'RMAP_MARCHING_PANEL/btn_expand',
    'MAIN_RESSHOW',
  ]) {
    const found = await game.at(part);
    expect(
      [found.x, found.y, size.width - found.x, size.height - found.y].every((room) => room > 0),
      part,
    ).toBe(true);
  }
  await game.page.mouse.move(330, 250);
  // Move at once: a finger that stays on a cell opens its information.
  await Promise.all([game.page.mouse.down(), game.page.mouse.move(330, 20, { steps: 8 })]);
  await game.page.mouse.up();
  await game.click('btn_backstart');
  await game.gone('btn_backstart');
});
