import { prompt } from '../../core/prompt';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SysGameConfig as S } from '../../core/SysGameConfig';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ManorLogic } from '../ManorLogic';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { openPanel } from '../../core/openPanel';
import { splitList, splitPlaces } from '../../core/splitList';

const PROGRESS_TEXT = 702310;
const NOT_MET_TEXT = 713071;

/** Pages of the controller "c_state". */
enum State {
  MISSING,
  READY,
  TOP,
}

export const territoryLevel = (): number => CharData.getBaseAttr(S.PLAYER_ATTR_TERRITORY_LEVEL);

/** What a territory level costs, needs and gives; undefined above the highest level. */
export const territoryRow = (level: number): RowOf<'HomeLvUp'> | undefined =>
  TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((row) => row.lv === level);

const bonusText = (level: number) =>
  TemplateReader.getLanguageById2(Text.PROSPERITY_BONUS, `${(territoryRow(level)?.rate ?? 0) / 100}%`);

/**
 * Tab of the window `HomeBoom` about the territory: its level, by how much it raises the bonuses of prosperity, and
 * what the next level needs. That are resources, and conditions such as a level of the great hall.
 */
export class TerritoryTab {
  private readonly tab = this.view.getChild('n129');

  constructor(private readonly view: UiOf<'Home/Combuildboom'>) {
    this.tab.getChild('btn_Up').onClick(this, this.raise);
    this.tab.getChild('lst_unlock').setRenderer(this, this.drawCondition);
    this.tab.getChild('lst_things').setRenderer(this, this.drawCost);
  }

  private get nextRow(): RowOf<'HomeLvUp'> | undefined {
    return territoryRow(territoryLevel() + 1);
  }

  /** Shows the territory's level and bonus beside those of the next level, and what the next level needs. */
  update(): void {
    const { view, tab, nextRow } = this;
    const level = territoryLevel();
    const canRise = ManorLogic.isShowTerritoryRedDot();
    view.getChild('text_ld').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, level);
    const stateBelowTop = canRise ? State.READY : State.MISSING;
    tab.setPage('c_state', nextRow ? stateBelowTop : State.TOP);
    tab.getChild('text_property').text = bonusText(level);
    tab.getChild('text_property1').text = bonusText(level + 1);
    tab.getChild('lst_unlock').numItems = ManorLogic.getTerritoryLevelupValue().length;
    tab.getChild('lst_things').numItems = splitList(nextRow?.things).length;
    tab.getChild('btn_Up').setPage('c_ani', canRise);
  }

  /** Draws a condition for the next level, such as "Great Hall level 3" with "2/3". */
  private drawCondition(index: number, row: UiOf<'Home/Combuildboom.n129.lst_unlock_item'>): void {
    const { curValue: present, needValue: needed } = ManorLogic.getTerritoryLevelupValue()[index];
    row.setPage('c_text', present >= needed);
    row.getChild('text_1').text = splitPlaces(this.nextRow?.desc)[index] ?? '';
    row.getChild('text_2').text = TemplateReader.getLanguageById2(PROGRESS_TEXT, present, needed);
  }

  /** Draws a resource that the next level costs. */
  private drawCost(index: number, item: UiOf<'Home/Combuildboom.n129.lst_things_item'>): void {
    const cost = splitList(this.nextRow?.things)[index];
    const [, resource, amount] = cost.split(':').map(Number);
    const showsCount = false;
    ComSlot.setComSlot(item.getChild('com_slot'), cost, showsCount);
    item.getChild('text_amount').text = ComFunConfig.frameAbridgeColorCurrAndNeed(
      CharData.getResValue(resource),
      amount,
    );
  }

  /** Raises the level. If a resource is missing, shows where to get it. */
  private raise(): void {
    // The column `things` has the form "type:item:amount,…".
    const missing = splitList(this.nextRow?.things)
      .map((cost) => cost.split(':').map(Number))
      .map(([, itemID, demandNum]) => ({ itemID, demandNum }))
      .find(({ itemID, demandNum }) => CharData.getResValue(itemID) < demandNum);
    const isConditionMissing = ManorLogic.getTerritoryLevelupValue().some(
      ({ curValue, needValue }) => curValue < needValue,
    );
    if (missing) openPanel(P.COMMON_ITEM_ACCESSPOPUP, missing);
    else if (isConditionMissing) prompt(NOT_MET_TEXT);
    else ManorLogic.sendManorUpGradeManorLv();
  }
}
