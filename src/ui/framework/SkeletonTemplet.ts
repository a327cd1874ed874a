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

  /** The skeleton of a hero, or null while it is loading. The first call starts the loading. */
  getTemplet(key: string | number): SkeletonTemplate | null {
    const name = String(key);
    const known = this.m_mapTemplet.get(name);
    const isLoading = known && !known.isComplete;
    if (isLoading) return null;
    if (known?.tem.hasPicture) return known.tem;
    // A scene change or a closed panel has released the picture: load the skeleton again.
    known?.tem.destroy();
    return this.load(name);
  }

  /**
   * Loads the skeleton of a hero. Returns it at once if another object has already loaded its file. Otherwise returns
   * null, and sends `SKELETON_TEMPLET_COMPLETE` later.
   */
  private load(name: string): SkeletonTemplate | null {
    const info: TempletInfo = { tem: new SkeletonTemplate(), isComplete: false };
    this.m_mapTemplet.set(name, info);
    let hasReturnedNull = false;
    info.tem.once('complete', this, () => {
      info.isComplete = true;
      // A caller that has received null waits for this event.
      if (hasReturnedNull) GameEventManager.event(GameEventType.SKELETON_TEMPLET_COMPLETE, name);
    });
    info.tem.once('error', this, () => {
      // `clearData` may have replaced the entry by a newer one.
      if (this.m_mapTemplet.get(name) === info) this.m_mapTemplet.delete(name);
    });
    // If the file is already loaded, "complete" is sent before `load` returns.
    info.tem.load(ResConfig.getHeroSpineAni(name));
    if (info.isComplete) return info.tem;
    hasReturnedNull = true;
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
