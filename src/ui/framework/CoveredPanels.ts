import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { ComponentBasis } from './ComponentBasis';
import type { PanelManage } from './PanelManage';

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
