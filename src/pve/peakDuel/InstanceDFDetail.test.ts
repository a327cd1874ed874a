/*
 * Feeds hand-made replies straight into `recvDianFengInfo` and checks how an open duel window
 * follows them.
 */
import { expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { HeroData } from '../../hero/heroes/HeroData';
import '../../player/testing/player';
import { isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import { partOf } from '../../core/testing/partOf';
import './register';

/**
 * State 0 marks a duel not yet won today; `openDuel` skips the others, and the test needs it to
 * find this one.
 */
const card = (heroDefId: number) => ({ heroDefId, state: 0, checkPoint: 0, data: { 100101: '1002_500' } });
const called = (...heroes: number[]) =>
  InstanceDFDJLogic.recvDianFengInfo({
    infos: heroes.map(card),
    refreshCost: 0,
    giftState: 0,
    victoryTimes: 0,
    refreshTimes: 0,
  });

it("the duel window shows the hero's new power, and closes when he has no duel any more", async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  const hero = { name: 'Kenji', strength: 400 };
  vi.spyOn(HeroData, 'getHeroById').mockReturnValue(partOf(hero));
  called(1001);
  openPanel(P.INSTANCE_DFDETAIL, InstanceDFDJLogic.detailOf(InstanceDFDJLogic.openDuel(1001)!));
  // The mocked `getHeroById` keeps returning this object, so changing it here is what the next
  // redraw reads.
  hero.strength = 900;
  GameEventManager.event(GameEventType.HERO_UPDATA);
  world.advance(1000);
  expect(viewOf(P.INSTANCE_DFDETAIL).getChild('com_powerL').getChild('text_power').text).toBe('900');
  // Hero 1001 moves to second place, but the window stays because `duelChanged` looks up its duel
  // by hero id, not by position.
  called(1002, 1001);
  expect(isShown(P.INSTANCE_DFDETAIL)).toBe(true);
  // Without 1001 in the reply, `openDuel` finds nothing and the window closes itself.
  called(1002);
  expect(isShown(P.INSTANCE_DFDETAIL)).toBe(false);
});
