import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL, SILVER } from '../../server/player/attributes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { bagOf, countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { drumOf } from '../../server/temple/ownDrum';
import { beastsOf } from '../../server/temple/ownBeasts';
import { artifactsOf } from '../../server/temple/ownArtifacts';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

const OIL = 20701;
const SAND = 20702;
const FODDER = 20731;
const SPIRIT = 9011;
const DRUM_SKIN = 20704;

test('a player upgrades his drum and a score, sets and merges stones, refines an artifact and evolves a beast', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('priest', 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(savedPlayer), { [LEVEL]: 30, [SILVER]: 100_000 });
  Object.assign(bagOf(savedPlayer), {
    [OIL]: 5,
    [SAND]: 2,
    [FODDER]: 60,
    [SPIRIT]: 50,
    [DRUM_SKIN]: 10,
    20741: 40,
    20742: 40,
    20743: 4,
  });
  const artifacts = artifactsOf(savedPlayer);
  for (let uid = 1; uid <= 4; uid++) artifacts.stones[uid] = { kind: 1, level: 1, exp: 0 };
  artifacts.last = 4;
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = () => [...server.everyone][0].player!;
  const game = await Game.open({ account: 'priest', gamePort: server.port });

  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  const enter = async (door: string) => {
    await game.inPage('showPanel', 'TEMPLE_TEMPLE');
    await game.click(`Temple/${door}`);
  };
  await enter('Btn_Info2');
  await game.click('TempleDrumPart/btn_DrumUp');
  await expect.poll(() => drumOf(player()).level).toBe(1);
  await game.click('TempleDrumPart/btn_lvup');
  await expect.poll(() => [drumOf(player()).level, countInBag(player(), DRUM_SKIN)]).toEqual([2, 0]);
  await game.click('TempleDrumPart/btn_drumspectrum1');
  await game.click('DrumSpectrum/btn_add');
  await expect.poll(() => drumOf(player()).scores[0].voices.join('')).toBe('111111');
  await game.click('DrumSpectrum/btn_lvup');
  await game.click('SpectrumLayer/lod');
  await expect.poll(() => drumOf(player()).scores[0].step).toBe(1);

  await enter('Btn_Info0');
  await game.click('TempleArtifact/btn_add');
  await expect.poll(() => [artifactsOf(player()).level, countInBag(player(), OIL)]).toEqual([2, 0]);
  await game.click('btn_item_1');
  await game.click('tab_1');
  await game.click('stone_1');
  await game.click('TEMPLE_ARTIFACT_STONE_INFO/com_stone_1/btn_2');
  await expect.poll(() => artifactsOf(player()).sites[102]).toBeGreaterThan(0);
  await game.click('tab_2');
  await game.click('btn_getStone');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await game.click('btn_combine');
  await expect.poll(() => artifactsOf(player()).stones[artifactsOf(player()).sites[102]].level).toBe(2);
  await game.click('tab_3');
  await game.click('btn_up');
  await expect.poll(() => artifactsOf(player()).refined[100].props).toEqual({ atk: 10, def: 10, maxhp: 10 });

  await enter('Btn_Info1');
  await game.click('btn_Illustration_ltx');
  await game.click('btn_Activation_ltx');
  await expect.poll(() => beastsOf(player()).ridden).toBe(11);
  await game.click('TEMPLE_GODBEASTLLLUSTRATION/btn_close');
  await game.click('btn_OneKeyEvolution_ltx');
  // The automatic evolution of the beast stops when a new tier is reached, even if fodder is left.
  await expect.poll(() => beastsOf(player()).step).toBe(11);
  expect(countInBag(player(), FODDER)).toBeGreaterThan(0);
});
