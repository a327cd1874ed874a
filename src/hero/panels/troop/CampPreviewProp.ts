import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { showSteps } from '../shared/support';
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

  override onDisplay(record: CampPreviewPropData): boolean {
    const { armyData: troop, talentRoot, star, addPerQua } = record;
    if (!troop) return false;
    super.onDisplay(record);
    const { view } = this;
    this.setMaskClick(false);
    view.playTransition('ani_onshow', Callback.of(this, this.setMaskClick, [true]));
    view.getChild('com_star').setPage('c_star', star);
    view.getChild('text_name').text = TemplateReader.getLanguageById(
      SUPPORT_TEXT,
      TemplateReader.getLanguageById((FIRST_NAME_TEXT + talentRoot - 1) as TextId),
    );
    const icon = view.getChild('com_icon');
    icon.setPage('c_icon', talentRoot - 1);
    icon.getChild('text_quest').text = conditionText(conditions(troop)[talentRoot - 1]);
    showSteps(view.getChild('lis_item'), troop, talentRoot, troop.talentSite[talentRoot] ?? 0, addPerQua);
    return true;
  }
}
