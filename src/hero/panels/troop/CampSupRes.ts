import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { supportSums } from '../../troops/troopRules';
import { factorOf, flatBonus, sharePercent, siteRow, starBonuses, supportStarText } from '../shared/support';
import type { CampSupResData } from './troopRecords';

type Line = [name: string, value: string];

const troopLine = (troop: ArmyClassData, key: string, value: number): Line => [
  HeroData.getLgIDbyNameText(key),
  `+${flatBonus(troop, key, value)}`,
];

/** The better the hero suits the troops, the larger is his share. */
const heroLine = (troop: ArmyClassData, key: string, share: number, matchPercent: number): Line => [
  HeroData.getLgIDbyNameText(key),
  `+${sharePercent(share, (factorOf(troop) * matchPercent) / 100)}`,
];

/** Lists all attributes that the support of a troop type gives. */
export class CampSupRes extends QF_Window<'Hero3/win_resonance'> {
  constructor() {
    super('Hero3/win_resonance');
  }

  /**
   * Shows three lists of attributes: what the troops get for their support star (rows that are complete in all four
   * supports), what they get for single upgrade steps, and what these steps give to the hero who leads them.
   */
  override onDisplay(record: CampSupResData): boolean {
    // The better the hero suits the troops (`heroMatch`, in percent), the more he gets.
    const { armyData: troop, pipeiNum: heroMatch } = record;
    if (!troop) return false;
    super.onDisplay(record);
    this.view.getChild('text_title1').text = supportStarText(troop);
    const starBonus = starBonuses(troop.job, CampData.inst.getCampTalentStar(troop));
    const starLines = starBonus.map(({ key, flat }) => troopLine(troop, key, flat));
    const { own: troopBonus, hero: heroBonus } = supportSums(troop.job, troop.talentSite, siteRow);
    const troopLines = Object.entries(troopBonus).map(([key, value]) => troopLine(troop, key, value));
    const heroLines = Object.entries(heroBonus).map(([key, share]) => heroLine(troop, key, share, heroMatch));
    this.fill('lis_item1', 'c_gong', starLines);
    this.fill('lis_item2', 'c_shiwei', troopLines);
    this.fill('lis_item3', 'c_hero', heroLines);
    return true;
  }

  /** Fills a list. An empty list shows "None yet": page 1 of `emptyController`. */
  private fill(
    listName: 'lis_item1' | 'lis_item2' | 'lis_item3',
    emptyController: 'c_gong' | 'c_shiwei' | 'c_hero',
    lines: readonly Line[],
  ): void {
    const list = this.view.getChild(listName);
    list.itemRenderer = (index: number, row: UiOf<'Hero3/support_bonus'>) => {
      [row.getChild('text_prop').text, row.getChild('text_value').text] = lines[index];
    };
    list.numItems = lines.length;
    this.view.setPage(emptyController, lines.length === 0);
  }
}
