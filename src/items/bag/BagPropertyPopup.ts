import { explain } from '../../core/explain';
import { propName } from '../../core/attr';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { EquipData } from '../EquipData';
import type { SuitBonus, SummedAttribute } from '../suitSums';
import { suitName } from '../names';

const ALL_SUITS_TEXT = 211066;
const HELP_TEXT = 9900202;
const LINE = 26;
const HEAD = 34;

/** Text such as "5%" or "5.25%". A `share` of 1 is 100%. */
function percentText(share: number): string {
  const value = Number((100 * share).toFixed(2));
  return `${Number.isInteger(value) ? value : value.toFixed(2)}%`;
}

const textsOf = ({ tempSuitId, quality, num }: SuitBonus) => EquipData.parseSuitProp(tempSuitId)[quality]?.[num] ?? [];

/** Window with the attributes from the player's equipment, for all suits or for one. */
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

  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = EquipData;
    this.m_arySuit = inst.suitIds.filter((suit) => inst.isOpenBySuitId(suit));
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.m_arySuit.length + 1;
    tabs.selectedIndex = 0;
    this.updateProp();
    return true;
  }

  private drawTab(index: number, tab: UiOf<'Bag/PropTips.lst_tab_item'>): void {
    tab.getChild('title').text = index
      ? suitName(this.m_arySuit[index - 1])
      : TemplateReader.getLanguageById(ALL_SUITS_TEXT);
  }

  updateProp(): void {
    const { view } = this;
    const { inst } = EquipData;
    const tab = view.getChild('lst_tab').selectedIndex;
    const suit = tab && this.m_arySuit[tab - 1];
    view.setPage('c_tab', tab ? 1 : 0);
    const levels = inst.getIntensifyPropforSuit(suit);
    const resonance = inst.getResonancePropforSuit(suit);
    const open = FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    view.setPage('c_state', !open ? 0 : !levels.length ? 1 : resonance.length ? 3 : 2);
    const worn = inst.getPropforProp(suit);
    view.setPage('c_none', worn.length ? 0 : 1);
    this.fill('lst_prop', worn, true);
    this.fill('lst_propPosition', levels, false);
    this.fill('lst_propRelation', resonance, false);
    const bonuses = inst.getPropforSuit(suit).filter((bonus) => textsOf(bonus).length);
    const list = view.getChild('lst_propsuit');
    list.itemRenderer = (index: number, item: UiOf<'Bag/sum_set'>) => this.drawBonus(suit, bonuses[index], item);
    list.numItems = bonuses.length;
    list.scrollPane?.scrollTop();
  }

  private fill(
    name: 'lst_prop' | 'lst_propPosition' | 'lst_propRelation',
    attributes: SummedAttribute[],
    worn: boolean,
  ): void {
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, item: UiOf<'Bag/sum_prop'>) => {
      const { type, name: key, base, Per } = attributes[index];
      item.getChild('text_prop').text = propName(key, type) + (worn ? ':' : '');
      item.getChild('text_value').text = worn && !base ? '' : `+${base}`;
      item.getChild('text_valuePercent').text = Per ? `+${percentText(Per)}` : '';
    };
    list.numItems = attributes.length;
    list.scrollPane?.scrollTop();
  }

  private drawBonus(suit: number, bonus: SuitBonus, item: UiOf<'Bag/sum_set'>): void {
    const { inst } = EquipData;
    const { tempSuitId, quality, num } = bonus;
    const color = ComFunConfig.getColorOfQuality(quality);
    const texts = textsOf(bonus);
    item.setPage('c_num', texts.length - 1);
    item.setPage('c_on', inst.getCurSuitPropIsAct(suit, tempSuitId, quality, num) ? 0 : 1);
    item.height = HEAD + LINE * texts.length;
    const name = item.getChild('text_suitname');
    name.text = `【${TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, tempSuitId)?.name ?? ''}】`;
    name.color = color;
    texts.forEach((text, j) => {
      const { name: label, Per, base } = EquipData.StringToAttributes(text);
      const lines = {
        text_name: label,
        text_propPercent: Per,
        text_prop: base,
        text_num: TemplateReader.getLanguageById(inst.txtSuiNum[num]),
      };
      for (const [child, value] of Object.entries(lines)) {
        const line = item.findChild(`${child}${j}`);
        if (line) {
          line.text = value;
          line.color = color;
        }
      }
    });
  }

  onClickHelp(): void {
    explain(HELP_TEXT, this.view.getChild('btn_help'));
  }
}
