/*
 * Checks both ways in which `getTemplet` hands out a skeleton. `load` is replaced, so the test
 * itself decides when "complete" is sent.
 */
import { expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { SkeletonTemplate } from '../../engine/SkeletonTemplate';
import { SkeletonTemplet } from './SkeletonTemplet';

it('returns a loaded skeleton at once, and otherwise sends an event after loading', () => {
  const listener = vi.fn();
  const waiting: SkeletonTemplate[] = [];
  GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, null, listener);
  // `getTemplet` returns a finished skeleton again only while it has a picture. Otherwise it
  // destroys the skeleton and loads a new one.
  vi.spyOn(SkeletonTemplate.prototype, 'hasPicture', 'get').mockReturnValue(true);
  const load = vi.spyOn(SkeletonTemplate.prototype, 'load').mockImplementation(function (this: SkeletonTemplate) {
    this.event('complete', this);
  });
  expect(SkeletonTemplet.inst.getTemplet(1001)).not.toBeNull();
  expect(listener).not.toHaveBeenCalled();

  load.mockImplementation(function (this: SkeletonTemplate) {
    waiting.push(this);
  });
  expect(SkeletonTemplet.inst.getTemplet(1002)).toBeNull();
  waiting[0].event('complete', waiting[0]);
  // Skeletons are stored under string keys, so the number 1002 arrives as '1002'.
  expect(listener).toHaveBeenCalledWith('1002');
  expect(SkeletonTemplet.inst.getTemplet(1002)).toBe(waiting[0]);
});
