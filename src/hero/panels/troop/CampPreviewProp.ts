import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { showHeroBonuses } from '../shared/support';
import { conditions, conditionText } from '../shared/troopConditions';
import type { CampPreviewPropData } from './troopRecords';

const GRADE = 6;
const FIRST_NAME_TEXT = 212029;
const SUPPORT_TEXT = 212033;

/** Lists the bonus that each completed row of sites (upgrade steps) gives in one support of a troop type. */
export class CampPreviewProp extends QF_Window<'Hero3/com_tips'> {
  constructor() {
    super('Hero3/com_tips');
    this.setGrade(GRADE);
  }

  /**
   * Shows one of the four supports (upgrades) of a troop type, with its number of complete rows (`star`) and its
   * bonuses.
   */
  override onDisplay(record: CampPreviewPropData): boolean {
    const { armyData: troop, talentRoot: support, star, addPerQua: qualityFactor } = record;
    if (!troop) return false;
    super.onDisplay(record);
    const { view } = this;
    // A tap beside the window closes it, but only after the opening animation.
    this.setMaskClick(false);
    view.playTransition('ani_onshow', Callback.of(this, this.setMaskClick, [true]));
    const index = support - 1;
    // The names of the four supports have consecutive text ids.
    const supportName = TemplateReader.getLanguageById((FIRST_NAME_TEXT + index) as TextId);
    view.getChild('com_star').setPage('c_star', star);
    view.getChild('text_name').text = TemplateReader.getLanguageById(SUPPORT_TEXT, supportName);
    const icon = view.getChild('com_icon');
    icon.setPage('c_icon', index);
    icon.getChild('text_quest').text = conditionText(conditions(troop)[index]);
    showHeroBonuses(view.getChild('lis_item'), troop, support, troop.talentSite[support] ?? 0, qualityFactor);
    return true;
  }
}
