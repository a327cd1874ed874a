import { SysGameConfig } from '../../core/SysGameConfig';
import type { GUIDE_WEAK_TYPE } from './GUIDE_WEAK_TYPE';

/** Hints while no tutorial runs: a hand that points at a button. */
export class GuideWeak {
  private static _inst: GuideWeak | null = null;
  private readonly markers = new Set<string>();

  static get inst(): GuideWeak {
    return (GuideWeak._inst ??= new GuideWeak());
  }

  static receiveLogin(): void {}

  static clearData(): void {
    GuideWeak.inst.markers.clear();
  }

  addWeakGuid(key: GUIDE_WEAK_TYPE, param: string | number = ''): void {
    if (this.isAddWeakGuid(key, param)) this.markers.add(`${key}:${param}`);
  }

  removeWeakGuid(key: GUIDE_WEAK_TYPE, param: string | number = ''): void {
    this.markers.delete(`${key}:${param}`);
  }

  /** Whether the hint `key` is shown. An empty `key` means any hint. */
  isWeakGuid(key: GUIDE_WEAK_TYPE | '', param: string | number = ''): boolean {
    return key === '' ? this.markers.size > 0 : this.markers.has(`${key}:${param}`);
  }

  isAddWeakGuid(key: GUIDE_WEAK_TYPE, param: string | number = ''): boolean {
    return !SysGameConfig.GUIDE_ONGOING && !this.isWeakGuid(key, param);
  }
}
