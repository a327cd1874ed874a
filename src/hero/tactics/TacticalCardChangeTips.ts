import { QF_Window } from '../../ui/framework/QF_Window';
import { showCandidate, type UnitCard } from './TacticalCardChange';
import { HEROES, methodRow, TacticalData, type Unit } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardChangeTipsParam } from './TacticalParams';
import { tacticName } from './tacticParts';

const HIGHER = 0;
const LOWER = 1;
const EQUAL = 2;
const COMPARED = 4;

/** Compares the bonuses of two sites (positions for one unit) of tactics before and after their units change places. */
export class TacticalCardChangeTips extends QF_Window<'Bag/com_tips'> {
  private site = 0;
  private target: Unit | null = null;

  constructor() {
    super('Bag/com_tips');
    this.view.getChild('btn_none').onClick(this, this.closeInterfaceAndRestore);
    this.view.getChild('btn_ok').onClick(this, () => {
      if (this.target) TacticalLogic.sendTacticalReplaceHeroReq(this.site, this.target.uid);
      this.closeInterfaceAndRestore();
    });
  }

  override onDisplay(record: TacticalCardChangeTipsParam): boolean {
    const { targetHero, curHeroData, curId } = record;
    if (!targetHero || !curHeroData) return false;
    super.onDisplay(record);
    this.site = curId;
    this.target = targetHero;
    const { view } = this;
    const { MapHero, MapArmy } = TacticalData.inst;
    const other = (Number(methodRow(curId)?.type) === HEROES ? MapHero : MapArmy)[targetHero.uid];
    const currentBonus = this.show(view.getChild('com_hero1'), curId, curHeroData);
    this.show(view.getChild('com_hero3'), curId, targetHero, currentBonus);
    const otherBonus = this.show(view.getChild('com_hero2'), other, targetHero);
    this.show(view.getChild('com_hero4'), other, curHeroData, otherBonus);
    for (const name of ['text_name1', 'text_name2'] as const) view.getChild(name).text = tacticName(curId);
    for (const name of ['text_name3', 'text_name4'] as const) view.getChild(name).text = tacticName(other);
    return true;
  }

  /**
   * Shows a unit on a site and returns its bonus. `before` is the bonus of the site's present unit: the card then shows
   * the difference.
   */
  private show(card: UnitCard, site: number, unit: Unit, before?: number): number {
    card.setPage('c_state', COMPARED);
    card.setPage('c_tips', 1);
    const bonus = showCandidate(card, site, unit);
    const label = card.getChild('lbl_tips2');
    label.setPage('c_tips', before === undefined ? 0 : 1);
    if (before !== undefined) {
      label.getChild('text_dec').text = `${Math.abs(bonus - before)}%`;
      label.setPage('c_state', bonus === before ? EQUAL : bonus > before ? HIGHER : LOWER);
    }
    return bonus;
  }
}
