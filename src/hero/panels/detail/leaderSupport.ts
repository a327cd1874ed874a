import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { PointerInfo } from '../../../engine/Input';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { explainSupport } from '../shared/support';
import { conditions, showCondition } from '../shared/troopConditions';
import { press } from '../shared/press';
import type { HeroTrainUpgradeData } from './HeroTrainUpgradeData';

// In the window about a troop type that has gained a star: the hero who leads the troops can support them from a certain
// star on. How much depends on the conditions that he meets, such as his job.

const STARS_TO_SUPPORT_TEXT = 212064;
const FULL_MATCH = 100;

/** Pages of "c_open". */
enum Support {
  NONE,
  LATER,
  OPEN,
}

type UpgradeView = UiOf<'Hero3/com_upgrade_new'>;

export function hideSupport(view: UpgradeView): void {
  view.setPage('c_open', Support.NONE);
}

/**
 * Until the star that unlocks support (further upgrades of the troops), shows how many stars are missing. At this star,
 * shows the conditions that a hero should meet to lead the troops. Later stars show nothing.
 */
export function showSupportByLeader(view: UpgradeView, { id, star }: HeroTrainUpgradeData): void {
  const missingStars = CampData.JCStar - star;
  const troop = CampData.inst.getCamp(id);
  const wasUnlockedBefore = missingStars < 0;
  if (!troop || wasUnlockedBefore || !FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP_SUP)) return;
  const isUnlockedNow = !missingStars;
  view.setPage('c_open', isUnlockedNow ? Support.OPEN : Support.LATER);
  view.getChild('text_open_addition').text = TemplateReader.getLanguageById(STARS_TO_SUPPORT_TEXT, missingStars);
  if (isUnlockedNow) refreshJC(view, troop);
}

/**
 * Shows the conditions that a hero should meet to lead the troops. Each condition belongs to a support (an upgrade of the
 * troops), which a tap explains.
 */
function refreshJC(view: UpgradeView, troop: ArmyClassData): void {
  const count = conditions(troop).length;
  for (const [index, child] of (['btn_item1', 'btn_item2', 'btn_item3', 'btn_item4'] as const).entries()) {
    const button = view.getChild(child);
    button.visible = index < count;
    if (index >= count) continue;
    showCondition(button, troop, index);
    press(button, view, (event: PointerInfo) => {
      event.stop();
      explainSupport(troop, index + 1, { star: 0, heroMatch: FULL_MATCH });
    });
  }
}
