/*
 * Drives the HERO_WUSHENG window through its requests and replies: when an upgrade is possible,
 * when a reply opens the window, how the power counts up, and when floating texts return. No
 * server answers; the tests pass replies to PlayerLogic.recvWuShengUpgrade themselves. The world
 * and the window are shared, so what one test leaves open is the starting point of the next.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import type { World } from '../../../engine/testing/headless';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { childAt, isShown, loadPanelCode, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { partOf } from '../../../core/testing/partOf';
import '../../register';

let world: World;
/**
 * Looks the window up on every call, because the tests close and reopen it and an old view would
 * be stale.
 */
const at = (path: string) => childAt(viewOf(Idx.HERO_WUSHENG), path);
/**
 * Builds the server's reply. With this baseInfo a power of 20,000 is just enough for the next
 * level, and the attack value of 120 is what the window must show.
 */
const state = (level: number, power: number) => ({
  wushengLv: level,
  baseInfo: '5000:15000:atk_0_120,def_0_80,maxhp_0_2400:20',
  totalPower: BigInt(power),
  openPower: 100,
});

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.GameSocket = partOf({ sendMsg: () => true });
});

// The button being enabled and the request being sent are separate results: with 19,999 the button
// can be pressed but nothing is sent. Only the highest level disables it. The reminder follows the
// request, not the button.
it.each([
  ['too little power', 3, 19_999, true, false],
  ['exactly enough', 3, 20_000, true, true],
  ['the first level, which counts as 1', 0, 20_000, true, true],
  ['the highest level', 20, 90_000, false, false],
] as const)('the war god can gain a level or not: %s', (_what, level, power, enabled, asks) => {
  PlayerLogic.recvWuShengUpgrade(state(level, power));
  openPanel(Idx.HERO_WUSHENG);
  world.advance(50);
  const sent = vi
    .spyOn(PlayerLogic, 'sendWuShengUpgrade')
    .mockReset()
    .mockImplementation(() => undefined);
  const button = at('btn_UpWS');
  expect([button.enabled, at('bar_expProgress/title').visible, at('com_atkafter/text_prop').text]).toEqual([
    enabled,
    enabled,
    '120',
  ]);
  button.dispatch('click');
  expect(sent.mock.calls.length).toBe(asks ? 1 : 0);
  sent.mockRestore();
  // Only some editions of the game have the war god. Players of other editions get no reminder.
  const edition = vi.spyOn(CharData, 'isTV').mockReturnValue(true);
  expect(HeroData.islevelWuSheng()).toBe(asks);
  edition.mockReturnValue(false);
  expect(HeroData.islevelWuSheng()).toBe(false);
  edition.mockRestore();
});

it('opens after a tap of the player, not after a request for the state only', () => {
  const window = () => isShown(Idx.HERO_WUSHENG);
  for (const [kind, opens] of [
    [3, false],
    [1, true],
  ] as const) {
    // A window left open by an earlier step would make the check for a closed one fail.
    if (window()) (viewOf(Idx.HERO_WUSHENG).parent as unknown as { closeInterface(): void }).closeInterface();
    PlayerLogic.sendWuShengUpgrade(kind);
    // The reply is the same in both rounds, so only the kind of the preceding request decides
    // whether the window opens.
    PlayerLogic.recvWuShengUpgrade(state(3, 18_000));
    world.advance(50);
    expect(window()).toBe(opens);
  }
});

// Needs the window that the test before leaves open at 18,000. After 150 the text is still between
// both values, and after 400 more it has arrived.
it('counts up to the new power', () => {
  CharData.totalwushengPower = 19_000;
  GameEventManager.event(GameEventType.HERO_WUSHENG_UPDATE);
  world.advance(150);
  expect(at('text_wushengPr').text).toMatch(/18\.\d+K/);
  world.advance(400);
  expect(at('text_wushengPr').text).toContain('19K');
});

it.each([
  [
    'is refused',
    () => GameEventManager.event(GameEventType.REQUEST_FAILED, [Proto.API.ProtoPlayer_PlayerWushengUpgradeReq, 1]),
  ],
  [
    'is still open and the window is closed',
    () => (viewOf(Idx.HERO_WUSHENG).parent as unknown as { closeInterface(): void }).closeInterface(),
  ],
])('floating texts with gains of heroes appear again when the upgrade %s', (_what, end) => {
  PlayerLogic.recvWuShengUpgrade(state(3, 20_000));
  openPanel(Idx.HERO_WUSHENG);
  world.advance(50);
  // The request gets no reply, so the upgrade stays pending and the texts stay off until end()
  // runs.
  const sent = vi.spyOn(PlayerLogic, 'sendWuShengUpgrade').mockImplementation(() => undefined);
  at('btn_UpWS').dispatch('click');
  sent.mockRestore();
  expect(HeroData.inst.isFloatWorld).toBe(false);
  end();
  world.advance(50);
  expect(HeroData.inst.isFloatWorld).toBe(true);
});
