import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplate } from '../../engine/SkeletonTemplate';

interface TempletInfo {
  tem: SkeletonTemplate;
  isComplete: boolean;
}

/**
 * The heroes' skeletons, each loaded once. `getTemplet` returns null while a skeleton is loading; the caller repeats
 * the call after `SKELETON_TEMPLET_COMPLETE`.
 */
export class SkeletonTemplet {
  private static instance: SkeletonTemplet | null = null;
  private readonly m_mapTemplet = new Map<string, TempletInfo>();

  static get inst(): SkeletonTemplet {
    return (SkeletonTemplet.instance ??= new SkeletonTemplet());
  }

  getTemplet(key: string | number): SkeletonTemplate | null {
    const name = String(key);
    const existing = this.m_mapTemplet.get(name);
    if (existing && !existing.isComplete) return null;
    if (existing?.tem.hasPicture) return existing.tem;
    existing?.tem.destroy();
    const info: TempletInfo = { tem: new SkeletonTemplate(), isComplete: false };
    this.m_mapTemplet.set(name, info);
    let isAwaited = false;
    info.tem.once('complete', this, () => {
      info.isComplete = true;
      if (isAwaited) GameEventManager.event(GameEventType.SKELETON_TEMPLET_COMPLETE, name);
    });
    info.tem.once('error', this, () => {
      if (this.m_mapTemplet.get(name) === info) this.m_mapTemplet.delete(name);
    });
    info.tem.load(ResConfig.getHeroSpineAni(name));
    // If another object has already loaded the file, the event 'complete' was sent during the call of `load`.
    if (info.isComplete) return info.tem;
    isAwaited = true;
    return null;
  }

  createSkeleton(key: string | number): Skeleton | null {
    const template = this.getTemplet(key);
    return template && new Skeleton(template);
  }

  clearData(): void {
    for (const { tem } of this.m_mapTemplet.values()) tem.destroy();
    this.m_mapTemplet.clear();
  }
}
