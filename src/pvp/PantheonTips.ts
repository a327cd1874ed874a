/*
 * Fills a window with the name, rule text, city picture and suggested heroes of the temple whose
 * id PantheonData holds at that moment. It refuses to open if the table has no row for that id.
 * Closing it reports to the guide, and hiding it starts the animation of the main panel if that
 * panel exists.
 */
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillHeroes } from './fillHeroes';
import { PantheonData } from './PantheonData';

const BEST_STAR = 10;

/** Rule of today's temple and suggested heroes, shown once a day. */
export class PantheonTips extends QF_Window<'Arena/com_tips'> {
  constructor() {
    super('Arena/com_tips');
    this.view.getChild('lod_guide').onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    const { templeId } = PantheonData.inst;
    const row = TemplateReader.getTemplateById(TemplateReader.PANTHEON, templeId);
    if (!row) return false;
    super.onDisplay();
    const { view } = this;
    view.getChild('title_name').text = row.name;
    view.getChild('text_limite').text = row.describe;
    view.getChild('lod_city').url = ResConfig.getPantheonCityIcon(templeId);
    const level = SysGameConfig.HERO_LV_MAX;
    // The row keeps its heroes as one text; each id in it becomes an entry at the maximum level
    // with 10 stars.
    fillHeroes(
      view.getChild('lst_hero'),
      splitList(row.hero).map((id) => ({ id: Number(id), level, star: BEST_STAR, heroQuality: 0 })),
    );
    return true;
  }

  override closeInterface(): void {
    super.closeInterface();
    guideDone();
  }

  override onHide(): void {
    super.onHide();
    ManageBasis.PanelManage.getPanelById(PanelManageIdx.PANTHEON_MAIN)?.ShowAni();
  }
}
