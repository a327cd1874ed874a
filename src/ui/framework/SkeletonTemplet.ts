import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplate } from '../../engine/SkeletonTemplate';

interface TempletInfo {
  tem: SkeletonTemplate;
  isComplete: boolean;
}

/** The heroes' skeletons, loaded once each. Whoever gets none asks again at SKELETON_TEMPLET_COMPLETE. */
export class SkeletonTemplet {
  private static instance: SkeletonTemplet | null = null;
  private readonly m_mapTemplet = new Map<string, TempletInfo>();

  static get inst(): SkeletonTemplet {
    return (SkeletonTemplet.instance ??= new SkeletonTemplet());
  }

  getTemplet(key: string | number): SkeletonTemplate | null {
    const name = String(key);
    const known = this.m_mapTemplet.get(name);
    if (known && !known.isComplete) return null;
    if (known?.tem.hasPicture) return known.tem;
    known?.tem.destroy();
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
    // A file that another figure has loaded is there at once.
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
