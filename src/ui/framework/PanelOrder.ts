import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { ComponentBasis } from './ComponentBasis';
import type { PanelManage } from './PanelManage';

/**
 * The drawing order of panels. A panel that was opened later has a higher position and is drawn in front. While a
 * notice holds a panel back, the position is kept under the record with which the panel opens again.
 */
export class PanelOrder {
  private readonly positions = new WeakMap<object, number>();
  /** The highest position that any panel has had. */
  last = 0;

  /** The position for a panel that opens: in front of all others, or the position that `keep` has noted. */
  positionFor(record: object | null): number {
    const keptPosition = record && this.positions.get(record);
    if (!keptPosition) return ++this.last;
    this.forget(record);
    return keptPosition;
  }

  set(panel: object, position: number): void {
    this.positions.set(panel, position);
  }

  /** Notes the panel's position for its next opening with `record`. */
  keep(panel: object, record: object): void {
    this.positions.set(record, this.positions.get(panel)!);
  }

  forget(record: object): void {
    this.positions.delete(record);
  }

  /** Whether the panel has been opened since `last` had this value. */
  isOpenedSince(panel: object, position: number): boolean {
    return this.positions.get(panel)! > position;
  }

  /** Whether panel `one` was opened before panel `other`. Always false for objects that are not panels. */
  isBefore(one: object, other: object): boolean {
    return this.positions.get(one)! < this.positions.get(other)!;
  }

  /** Index at which the panel belongs in a list: behind the panels that were opened after it. */
  placeAmong(others: readonly object[], panel: object): number {
    const firstInFront = others.findIndex((other) => this.isBefore(panel, other));
    return firstInFront < 0 ? others.length : firstInFront;
  }
}

/** Hides the panels and the scene that a full-screen panel covers, and shows them again when it closes. */
export class CoveredPanels {
  /**
   * Panels that are invisible only because a full-screen panel covers them. Panels that hide themselves are not in this
   * set, so uncovering does not show them.
   */
  private readonly covered = new Set<ComponentBasis>();

  constructor(private readonly manager: PanelManage) {}

  /** Called after `changed` was opened or closed. */
  update(changed: ComponentBasis): void {
    const { showPanelArr: openPanels } = this.manager;
    const frontFullScreen = openPanels.findLastIndex(({ isFullScreen }) => isFullScreen);
    openPanels.forEach((panel, i) => {
      const isCovered = i < frontFullScreen && !this.staysAbove(panel.panelID);
      if (isCovered && panel.visible) {
        panel.visible = false;
        this.covered.add(panel);
      }
      // A panel that is hidden for another reason stays hidden.
      if (!isCovered && this.covered.delete(panel)) panel.visible = true;
    });
    const isSceneVisible = frontFullScreen < 0;
    if (changed.isFullScreen && ManageBasis.SceneManage) ManageBasis.SceneManage.visible = isSceneVisible;
  }

  /** Called when a panel is no longer open, or gets another place among the open ones. */
  forget(panel: ComponentBasis): void {
    this.covered.delete(panel);
  }

  /**
   * Whether the panel stays visible above full-screen panels: banners, questions, the tutorial and connection messages.
   * The warning frame belongs to the map and is hidden with it.
   */
  private staysAbove(id: number): boolean {
    const { parentID: layer } = this.manager.getPanelData(id)!;
    return layer >= PanelManageLayer.NOTICELAYER && id !== PanelManageIdx.COMMON_WARNEFFECT;
  }
}
