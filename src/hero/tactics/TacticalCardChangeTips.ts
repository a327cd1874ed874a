import { QF_Window } from '../../ui/framework/QF_Window';
import { showCandidate, type UnitCard, CardUse } from './TacticalCardChange';
import { HEROES, methodRow, TacticalData, type Unit } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardChangeTipsParam } from './TacticalParams';
import { tacticName } from './tacticParts';

/** Page of a unit's card with all of its parts. */
const WITH_UNIT = 4;

/** Marks beside a bonus in comparison with the present one. */
enum BonusMark {
  HIGHER,
  LOWER,
  NONE,
}

function markOf(difference: number): BonusMark {
  if (difference === 0) return BonusMark.NONE;
  return difference > 0 ? BonusMark.HIGHER : BonusMark.LOWER;
}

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

  /** Shows both sites as they are now (cards 1 and 2), and with exchanged units (cards 3 and 4). */
  override onDisplay(record: TacticalCardChangeTipsParam): boolean {
    const { targetHero: chosenUnit, curHeroData: presentUnit, curId: site } = record;
    if (!chosenUnit || !presentUnit) return false;
    super.onDisplay(record);
    this.site = site;
    this.target = chosenUnit;
    const { view } = this;
    const { MapHero, MapArmy } = TacticalData.inst;
    const siteByUnit = Number(methodRow(site)?.type) === HEROES ? MapHero : MapArmy;
    const otherSite = siteByUnit[chosenUnit.uid];
    const bonus = this.show(view.getChild('com_hero1'), site, presentUnit);
    this.show(view.getChild('com_hero3'), site, chosenUnit, bonus);
    const otherBonus = this.show(view.getChild('com_hero2'), otherSite, chosenUnit);
    this.show(view.getChild('com_hero4'), otherSite, presentUnit, otherBonus);
    for (const name of ['text_name1', 'text_name2'] as const) view.getChild(name).text = tacticName(site);
    for (const name of ['text_name3', 'text_name4'] as const) view.getChild(name).text = tacticName(otherSite);
    return true;
  }

  /**
   * Shows a unit on a site and returns its bonus. `presentBonus` is that of the unit that is there now: the card then
   * shows the difference.
   */
  private show(card: UnitCard, site: number, unit: Unit, presentBonus?: number): number {
    card.setPage('c_state', WITH_UNIT);
    card.setPage('c_tips', CardUse.COMPARISON);
    const bonus = showCandidate(card, site, unit);
    const label = card.getChild('lbl_tips2');
    const showsDifference = presentBonus !== undefined;
    label.setPage('c_tips', showsDifference);
    if (showsDifference) {
      label.getChild('text_dec').text = `${Math.abs(bonus - presentBonus)}%`;
      label.setPage('c_state', markOf(bonus - presentBonus));
    }
    return bonus;
  }
}
