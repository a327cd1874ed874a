import type { ComPublicData } from '../../core/ComPublicData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { Callback } from '../../engine/Callback';
import type { PanelManage } from './PanelManage';

interface PendingShow {
  pid: number;
  data: ComPublicData | null;
  handler: Callback | null;
  secOpenHide: boolean;
  secTransHide: boolean;
  hClose: Callback | null;
}

/** Panels that wait for their UI packages, in the order of the requests. */
export class PanelShowOrder {
  private list: PendingShow[] = [];

  constructor(private readonly manager: PanelManage) {}

  push(
    pid: number,
    data: ComPublicData | null = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): void {
    const entry = { pid, data, handler, secOpenHide, secTransHide, hClose };
    // A repeated request replaces the earlier one. Only reward windows keep every request, because each shows other
    // rewards.
    const keepsAll = this.manager.getPanelData(pid)?.showsPrizes === 'inTurn';
    const index = this.list.findIndex((other) => other.pid === pid && (!keepsAll || other.data === data));
    if (index < 0) this.list.push(entry);
    else this.list[index] = entry;
  }

  /**
   * Whether the panel opens without waiting for panels that are still loading. Other panels do not wait for it either.
   */
  isSpecial(pid: number): boolean {
    const { SPECIAL_UI, SPECIAL_UI2, SPECIAL_UI3 } = this.manager;
    return (
      pid === PanelManageIdx.COMMON_ONLOADING ||
      pid === PanelManageIdx.MAIN_SCREENSHOT ||
      SPECIAL_UI.has(pid) ||
      SPECIAL_UI2.has(pid) ||
      SPECIAL_UI3.has(pid)
    );
  }

  get length(): number {
    return this.list.length;
  }

  get ids(): number[] {
    return this.list.map(({ pid }) => pid);
  }

  get one(): PendingShow | undefined {
    return this.list[0];
  }

  splice(index: number): void {
    this.list.splice(index, 1);
  }

  remove(pid: number): void {
    this.list = this.list.filter((entry) => entry.pid !== pid);
  }

  clean(): void {
    this.list = [];
  }

  hideAllNoMainUI(): void {
    this.list = this.list.filter((entry) => this.manager.getPanelData(entry.pid)?.parentID === PanelManageLayer.MAINUI);
  }
}
