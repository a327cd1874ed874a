import { explain } from '../../core/explain';
import { propName } from '../../core/attr';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { EquipData } from '../EquipData';
import { suitName } from '../names';
import type { SummedAttribute } from '../attributeTotals';
import { drawBonus, textsOf } from './setBonusItem';

const ALL_SUITS_TEXT = 211066;
const HELP_TEXT = 9900202;
/** Pages of the controller `c_state`: attributes from the levels of the places, and from resonance. */
enum LevelBonuses {
  LOCKED,
  NONE,
  LEVELS,
  LEVELS_AND_RESONANCE,
}

/** Returns the sum over all suits from functions of `EquipData` that take the number of a suit. */
const ALL_SUITS = 0;

/**
 * Window with the attributes from the player's equipment, for all suits or for one. `updateProp` shows those of the
 * selected tab: from the worn pieces, from the levels of their places in the suit, from resonance (a bonus for the
 * levels of all places), and from sets. A set bonus, such as "Attack +3%", needs several pieces of the same set.
 */
export class BagPropertyPopup extends QF_Window<'Bag/PropTips'> {
  private m_arySuit: number[] = [];

  constructor() {
    super('Bag/PropTips');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, this.updateProp);
    view.getChild('btn_help').onClick(this, this.onClickHelp);
  }

  /** Opens the window with a tab for all suits together and one for each suit. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = EquipData;
    this.m_arySuit = inst.suitIds.filter((suit) => inst.isOpenBySuitId(suit));
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = 1 + this.m_arySuit.length;
    tabs.selectedIndex = 0;
    this.updateProp();
    return true;
  }

  private drawTab(index: number, tab: UiOf<'Bag/PropTips.lst_tab_item'>): void {
    tab.getChild('title').text = index
      ? suitName(this.m_arySuit[index - 1])
      : TemplateReader.getLanguageById(ALL_SUITS_TEXT);
  }

  /** Shows the attributes for the selected tab: from the pieces, the levels of their places, resonance and sets. */
  updateProp(): void {
    const { view } = this;
    const { inst } = EquipData;
    const tab = view.getChild('lst_tab').selectedIndex;
    const isSingleSuit = tab !== 0;
    const suit = isSingleSuit ? this.m_arySuit[tab - 1] : ALL_SUITS;
    view.setPage('c_tab', isSingleSuit);
    const fromLevels = inst.getIntensifyPropforSuit(suit);
    const fromResonance = inst.getResonancePropforSuit(suit);
    // Shows which of these two bonuses the player has.
    view.setPage('c_state', levelBonusesPage(fromLevels, fromResonance));
    const fromPieces = inst.getPropforProp(suit);
    view.setPage('c_none', fromPieces.length === 0);
    this.fill('lst_prop', fromPieces);
    this.fill('lst_propPosition', fromLevels);
    this.fill('lst_propRelation', fromResonance);

    const missingBonuses = isSingleSuit ? inst.getMissingPropforSuit(suit) : [];
    const setBonuses = [...inst.getPropforSuit(suit), ...missingBonuses].filter((bonus) => textsOf(bonus).length);
    const list = view.getChild('lst_propsuit');
    list.itemRenderer = (index: number, item: UiOf<'Bag/sum_set'>) => drawBonus(suit, setBonuses[index], item);
    list.numItems = setBonuses.length;
    list.scrollPane?.scrollTop();
  }

  /**
   * Lists attributes such as "Attack +40 +3%". The list for the pieces differs from the others: it has a colon after
   * each name and omits "+0".
   */
  private fill(name: 'lst_prop' | 'lst_propPosition' | 'lst_propRelation', attributes: SummedAttribute[]): void {
    const list = this.view.getChild(name);
    const isListOfPieces = name === 'lst_prop';
    list.itemRenderer = (index: number, item: UiOf<'Bag/sum_prop'>) => {
      const { type, name: key, base, Per } = attributes[index];
      item.getChild('text_prop').text = propName(key, type) + (isListOfPieces ? ':' : '');
      item.getChild('text_value').text = isListOfPieces && !base ? '' : `+${base}`;
      item.getChild('text_valuePercent').text = Per ? `+${percentText(Per)}` : '';
    };
    list.numItems = attributes.length;
    list.scrollPane?.scrollTop();
  }

  onClickHelp(): void {
    explain(HELP_TEXT, this.view.getChild('btn_help'));
  }
}

function levelBonusesPage(fromLevels: SummedAttribute[], fromResonance: SummedAttribute[]): LevelBonuses {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY)) return LevelBonuses.LOCKED;
  if (!fromLevels.length) return LevelBonuses.NONE;
  return fromResonance.length ? LevelBonuses.LEVELS_AND_RESONANCE : LevelBonuses.LEVELS;
}

/** Text such as "5%" or "5.25%". A `share` of 1 is 100%. */
function percentText(share: number): string {
  const value = Number((100 * share).toFixed(2));
  return `${Number.isInteger(value) ? value : value.toFixed(2)}%`;
}
