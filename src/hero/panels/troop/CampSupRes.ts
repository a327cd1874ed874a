import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { supportSums } from '../../troops/troopRules';
import { factorOf, flatBonus, sharePercent, siteRow, starBonuses, supportStarText } from '../shared/support';
import type { CampSupResData } from './troopRecords';

type Line = [name: string, value: string];

/** Lists all attributes that the support of a troop type gives. */
export class CampSupRes extends QF_Window<'Hero3/win_resonance'> {
  constructor() {
    super('Hero3/win_resonance');
  }

  override onDisplay(record: CampSupResData): boolean {
    const { armyData: troop, pipeiNum } = record;
    if (!troop) return false;
    super.onDisplay(record);
    this.view.getChild('text_title1').text = supportStarText(troop);
    const name = (key: string) => HeroData.getLgIDbyNameText(key);
    const flat = (key: string, value: number): Line => [name(key), `+${flatBonus(troop, key, value)}`];
    const { own, hero } = supportSums(troop.job, troop.talentSite, (site) => {
      const row = siteRow(site);
      return row && { type: row.type, prop: row.prop };
    });
    this.fill(
      'lis_item1',
      'c_gong',
      starBonuses(troop.job, CampData.inst.getCampTalentStar(troop)).map((prop) => flat(prop.key, prop.flat)),
    );
    this.fill(
      'lis_item2',
      'c_shiwei',
      Object.entries(own).map(([key, value]) => flat(key, value)),
    );
    this.fill(
      'lis_item3',
      'c_hero',
      Object.entries(hero).map(([key, value]) => [
        name(key),
        `+${sharePercent(value, (factorOf(troop) * pipeiNum) / 100)}`,
      ]),
    );
    return true;
  }

  private fill(
    name: 'lis_item1' | 'lis_item2' | 'lis_item3',
    state: 'c_gong' | 'c_shiwei' | 'c_hero',
    lines: readonly Line[],
  ): void {
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, row: UiOf<'Hero3/support_bonus'>) => {
      [row.getChild('text_prop').text, row.getChild('text_value').text] = lines[index];
    };
    list.numItems = lines.length;
    this.view.setPage(state, lines.length ? 0 : 1);
  }
}
