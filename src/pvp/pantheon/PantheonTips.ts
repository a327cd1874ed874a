/*
 * Draws the tips window from the template row of the temple that is open now, then hands control
 * back to the pantheon's main window when it hides. `onDisplay` fills the view once per opening; a
 * tap on `lod_guide` closes it through `closeInterface`.
 */
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillHeroes } from '../fillHeroes';
import { PantheonData } from './PantheonData';

const BEST_STAR = 10;

/** Rule of today's temple and suggested heroes, shown once a day. */
export class PantheonTips extends QF_Window<'Arena/com_tips'> {
  constructor() {
    super('Arena/com_tips');
    this.view.getChild('lod_guide').onClick(this, this.closeInterface);
  }

  /** Shows which heroes today's temple admits, and some that are suggested for it. */
  override onDisplay(): boolean {
    const { templeId } = PantheonData.inst;
    const temple = TemplateReader.getTemplateById(TemplateReader.PANTHEON, templeId);
    // Without a row for this temple nothing has been drawn or displayed yet, so the method can
    // still refuse.
    if (!temple) return false;
    super.onDisplay();
    const { view } = this;
    view.getChild('title_name').text = temple.name;
    view.getChild('text_limite').text = temple.describe;
    view.getChild('lod_city').url = ResConfig.getPantheonCityIcon(templeId);
    const highestLevel = SysGameConfig.HERO_LV_MAX;
    // The list holds only ids, so each hero is shown at the level cap with ten stars, whatever the
    // player owns.
    const suggestedHeroes = splitList(temple.hero).map((id) => ({
      id: Number(id),
      level: highestLevel,
      star: BEST_STAR,
      heroQuality: 0,
    }));
    fillHeroes(view.getChild('lst_hero'), suggestedHeroes);
    return true;
  }

  override closeInterface(): void {
    super.closeInterface();
    guideDone();
  }

  /** The main window then plays the opening of today's temple. */
  override onHide(): void {
    // `ShowAni` records the tips as shown and clears `areTipsOpen`; until then the main window's
    // `showTemples` returns early and its temples stay unchanged.
    super.onHide();
    ManageBasis.PanelManage.getPanelById(PanelManageIdx.PANTHEON_MAIN)?.ShowAni();
  }
}
