import { QF_Window } from '../../ui/framework/QF_Window';
import { showCandidate, type UnitCard, CardUse, bonusOn } from './unitCard';
import { TacticalData } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardChangeTipsParam } from './TacticalParams';
import { tacticName } from './tacticParts';
import type { Unit } from './siteUnits';
import { methodRow } from './tacticRows';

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

  /** Shows the units on two sites (positions) of tactics, and how the bonuses change if the units are exchanged. */
  override onDisplay(record: TacticalCardChangeTipsParam): boolean {
    const { curId: site, curHeroData: unitHere, targetHero: unitThere } = record;
    if (!unitThere || !unitHere) return false;
    super.onDisplay(record);
    this.site = site;
    this.target = unitThere;
    const { view } = this;
    const typeOfUnits = Number(methodRow(site)?.type);
    const otherSite = TacticalData.inst.siteByUnit(typeOfUnits)[unitThere.uid];
    // Before the exchange
    this.show(view.getChild('com_hero1'), site, unitHere);
    this.show(view.getChild('com_hero2'), otherSite, unitThere);
    // After the exchange
    this.show(view.getChild('com_hero3'), site, unitThere, { replaces: unitHere });
    this.show(view.getChild('com_hero4'), otherSite, unitHere, { replaces: unitThere });
    for (const name of ['text_name1', 'text_name2'] as const) view.getChild(name).text = tacticName(site);
    for (const name of ['text_name3', 'text_name4'] as const) view.getChild(name).text = tacticName(otherSite);
    return true;
  }

  /** Shows a unit on a site. If it replaces another one there, the card shows the difference between their bonuses. */
  private show(card: UnitCard, site: number, unit: Unit, { replaces: previousUnit }: { replaces?: Unit } = {}): void {
    card.setPage('c_state', WITH_UNIT);
    card.setPage('c_tips', CardUse.COMPARISON);
    showCandidate(card, site, unit);
    const label = card.getChild('lbl_tips2');
    label.setPage('c_tips', !!previousUnit);
    if (!previousUnit) return;
    const difference = bonusOn(site, unit) - bonusOn(site, previousUnit);
    label.getChild('text_dec').text = `${Math.abs(difference)}%`;
    label.setPage('c_state', markOf(difference));
  }
}
