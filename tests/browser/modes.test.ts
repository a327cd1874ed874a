import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL, VIP_LEVEL } from '../../server/player/attributes';
import { breakingRanksOf } from '../../server/modes/breakingRanks';
import { endlessTrialOf } from '../../server/modes/endlessTrial';
import { expeditionOf } from '../../server/modes/expeditionRun';
import { provingGroundStarsOf } from '../../server/modes/provingGround';
import { heroesOf } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { Store } from '../../server/core/Store';
import { dataFolder } from '../../server/testing/dataFolder';
import { FunctionManageIdx as Mode } from '../../src/core/FunctionManageIdx';
import { Game } from './Game';
import { openMode } from './openMode';

const STRONG = { level: 100, star: 10, rank: 20 };
const WEAK = { level: 1, star: 1, rank: 0 };
/** The game ignores requests for a new battle for this time after a battle. */
const MS_BETWEEN_BATTLES = 2_000;

/** The tested battle modes. The button `enter` of a mode's panel opens the choice of heroes. */
const MODES = [
  {
    name: 'proving ground',
    mode: Mode.INSTANCE_CLASSIC,
    panel: 'INSTANCE_JDZY',
    enter: 'btn_combat',
    victories: (player: Player) => Object.keys(provingGroundStarsOf(player)).length,
  },
  {
    name: 'endless trial',
    mode: Mode.INSTANCE_WJSL,
    panel: 'INSTANCE_WJSL',
    enter: 'btn_fight',
    victories: (player: Player) => endlessTrialOf(player).high,
  },
  {
    name: 'expedition',
    mode: Mode.INSTANCE_YXYZ,
    panel: 'INSTANCE_YXYZ',
    enter: 'btn_tiaozhan',
    victories: (player: Player) => expeditionOf(player).passed,
  },
  {
    name: 'breaking ranks',
    mode: Mode.INSTANCE_BZLL,
    panel: 'INSTANCE_BZLL',
    enter: 'com_hero1',
    victories: (player: Player) => breakingRanksOf(player).beaten.length,
  },
];

test.each(MODES)(
  '$name: a player loses a battle, loses the connection in another, and skips and wins a third',
  async ({ mode, panel, enter, victories }) => {
    const data = dataFolder();
    const store = new Store(data);
    const savedPlayer = store.login('veteran', 'secret', WEDNESDAY)!;
    Object.assign(attributesOf(savedPlayer), { [LEVEL]: 24, [VIP_LEVEL]: 5 });
    const train = (player: Player, values: object) => {
      for (const hero of Object.values(heroesOf(player))) Object.assign(hero, values);
    };
    train(savedPlayer, STRONG);
    store.close();
    const server = await startServer({ data });
    onTestFinished(() => server.close());
    const player = server.playerByUid(savedPlayer.uid)!;
    const game = await Game.open({ account: 'veteran', gamePort: server.port });
    const startBattle = async (team: string) => {
      await game.click(`${panel}/${enter}`);
      await game.sendTeam(team);
      await game.at('BattleScene/BattleUI');
    };
    const waitForPanel = async () => {
      await game.at(`${panel}/btn_close`);
      await game.gone('SCENE_JUMP_ANIM');
    };
    await game.at('MAIN_INTERFACE/com_player_head');
    await game.gone('SCENE_JUMP_ANIM');
    await game.click('gro_menu_down/instance');
    await openMode(game, mode);

    // Send only one hero into the battle that the player is to lose: in the expedition fallen heroes cannot fight
    // again.
    train(player, WEAK);
    await startBattle('candidate');
    await game.inPage('hurry', 'BattleFail/list_faildata');
    await game.leaveFor(`${panel}/btn_close`, 'BattleFail/lod_ani_left');
    await waitForPanel();
    train(player, STRONG);

    await startBattle('btn_auto');
    await game.at('BattleUI/btn_jump');
    server.cutAll();
    expect((await game.at('Win_MessageBox/content')).text).toContain('again');
    await game.click('Win_MessageBox/butn_ok_ltx');
    await game.gone('BattleScene/BattleUI');
    await waitForPanel();
    // In the expedition the server finishes a battle that the player has left, so this victory counts.
    const before = mode === Mode.INSTANCE_YXYZ ? 1 : 0;
    expect(victories(player)).toBe(before);
    await game.page.waitForTimeout(MS_BETWEEN_BATTLES);

    await startBattle('btn_auto');
    await game.click('BattleUI/btn_jump');
    await expect.poll(() => victories(player)).toBe(before + 1);
    await game.leaveFor(
      `${panel}/btn_close`,
      'BATTLE_WIN/text_continue',
      'CampaignOver/text_continue',
      'CampaignOver/btn_back',
      'TURNOVER/btn_end',
    );
  },
);
