/*
 * Shows one skill for each post that has any, and offers a button to the panel about the powers.
 * `onDisplay` collects the items in `powerSkills`, and the renderer set in the constructor reads
 * them by index. Hiding the window sends a request through `LegionLogic`.
 */
import type { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { posts, showSkill, skillsOf } from './powers';

/** Reminds a new king that he can activate the powers of the court. */
export class MinisterActiviteWnd extends QF_Window<'Palace/Win_Palace_Message'> {
  private powerSkills: string[] = [];

  constructor() {
    super('Palace/Win_Palace_Message');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    for (const name of ['btn_clsoe', 'btn_add'] as const) view.getChild(name).onClick(this, this.closeInterface);
    view.getChild('btn_notime').onClick(this, () => {
      openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION);
      this.closeInterface();
    });
    view.getChild('lst_skill').setRenderer(this, (index: number, row: UiOf<'Palace/skill_button'>) => {
      const item = this.powerSkills[index];
      ComSlot.setComSlot(row.getChild('slot'), item, true).setOnClick(false);
      // A redrawn row would otherwise keep the tap handler for its earlier item.
      row.offAll(this);
      row.onClick(this, () => showSkill(item));
    });
  }

  /** Shows the last skill of each post, the strongest that its power can give. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // A post without skills adds nothing, so an index here is not a post number: posts with 4, 0
    // and 2 skills give two items.
    this.powerSkills = posts().flatMap(({ id }) => skillsOf(id).at(-1)?.item ?? []);
    this.view.getChild('lst_skill').numItems = this.powerSkills.length;
    return true;
  }

  override onHide(): void {
    super.onHide();
    // Sent on hiding, so no button handler has to send it.
    LegionLogic.sendChangeJobMark();
  }
}
