/*
 * Wires both close buttons to the same scene change once, at construction, and chooses the page
 * for the current map on each display.
 */
import { ManageBasis } from '../../core/ManageBasis';
import { SceneType } from '../../core/SceneType';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';

/** Buttons that leave the field map. */
export class RMap_UpRightUI extends Page<'MainInterface/MainInterface_RMapRight'> {
  static inst: RMap_UpRightUI | null = null;

  readonly m_btnClose = this.view.getChild('btn_rmap_right_up_close');
  readonly m_btnClose2 = this.view.getChild('btn_rmap1_right_up_close');

  constructor() {
    super('MainInterface/MainInterface_RMapRight');
    // The first instance stays registered until it is destroyed; a later one does not replace it.
    RMap_UpRightUI.inst ??= this;
    for (const button of [this.m_btnClose, this.m_btnClose2])
      button.onClick(this, () => ManageBasis.SceneManage.ComeBackScene());
    this.view.setPage('c_zw', CharData.isSmallGame());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const isKingWar = ManageBasis.SceneManage.CurrSceneID !== SceneType.RMAP;
    // Every scene other than the treasure map counts as king war here.
    this.view.setPage('c_scene', isKingWar);
    return true;
  }

  override onDestroy(): void {
    super.onDestroy();
    // Destroying an instance that was never registered must leave the registered one reachable.
    if (RMap_UpRightUI.inst === this) RMap_UpRightUI.inst = null;
  }
}
