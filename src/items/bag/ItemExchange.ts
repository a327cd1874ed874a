import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import type { BagItemData } from './bagRecords';
import { countOf, exchangeRule, soulOf } from './exchange';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const RULE_TEXT = 110215;
const ASK_TEXT = 110187;
const HELP_TEXT = 9900221;

type Side = 'm_selectLeft' | 'm_selectRight';

/**
 * Window to exchange souls (items that unlock and improve a hero or troop) for those of another one of the same grade.
 * The player taps each side to choose its souls in `ItemExchangeSelect`, and then confirms the exchange.
 */
export class ItemExchange extends QF_Window<'Exchange/Exchange'> {
  /** The item that allows the exchange. */
  private row!: RowOf<'Item'>;
  /** The souls that the player gives (left) and receives (right), as "type:item:count". Empty if none are chosen. */
  private m_selectLeft = '';
  private m_selectRight = '';

  constructor() {
    super('Exchange/Exchange');
    const { view } = this;
    for (const [name, side] of [
      ['lst_user1', 'm_selectLeft'],
      ['lst_user2', 'm_selectRight'],
    ] as const) {
      const list = view.getChild(name);
      list.itemRenderer = (_index: number, cell: UiOf<'Exchange/exchange_side'>) => this.drawSide(cell, this[side]);
      list.on('clickitem', this, this.choose, [side]);
    }
    view.getChild('btn_help').onClick(this, this.onClickHelp);
    view.getChild('btn_exchange').onClick(this, this.onClickOK);
  }

  override onDisplay(record: BagItemData): boolean {
    const item = itemRow(record.itemID);
    if (!item) return false;
    super.onDisplay(record);
    this.row = item;
    this.m_selectLeft = this.m_selectRight = '';
    this.update();
    return true;
  }

  /** Explains the exchange when the player opens the window for the first time. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const hasSeenHelp = GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_ITEM_EXCHANGE_HELP);
    if (hasSeenHelp) return;
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_ITEM_EXCHANGE_HELP, 'true');
    this.onClickHelp();
  }

  /** Shows both sides of the exchange and its rule, such as "10 souls of heroes of grade S". */
  update(): void {
    const { view, row: item } = this;
    const { count, grade, troops } = exchangeRule(item);
    this.setTitle({ strTitle: item.name });
    // Each list has a single row, with the souls that are chosen on its side.
    view.getChild('lst_user1').numItems = view.getChild('lst_user2').numItems = 1;
    view.getChild('text_tip').text = TemplateReader.getLanguageById2(
      RULE_TEXT,
      count,
      ComFunConfig.zZTranslate(grade),
      TemplateReader.getLanguageById(troops ? Text.TROOPS : Text.HEROES),
    );
  }

  private drawSide(cell: UiOf<'Exchange/exchange_side'>, chosen: string): void {
    const isEmpty = !chosen;
    cell.setPage('is_show', isEmpty);
    if (!isEmpty) ComSlot.setComSlot(cell.getChild('com_slot'), chosen).setOnClick(false);
  }

  /** Opens the window in which the player chooses the souls for a side of the exchange. */
  private choose(side: Side): void {
    const isLeft = side === 'm_selectLeft';
    // The row works as a button, so it does not stay selected.
    this.view.getChild(isLeft ? 'lst_user1' : 'lst_user2').selectedIndex = -1;
    openPanel(PanelManageIdx.BAG_ITEM_EXCHANGE_SELECT, {
      itemID: this.row.id,
      isLeft,
      exclude: isLeft ? this.m_selectRight : this.m_selectLeft,
      cOKHandler: Callback.of(this, (entry: string) => {
        this[side] = entry;
        this.update();
      }),
    });
  }

  onClickHelp(): void {
    explain(HELP_TEXT, this.view.getChild('btn_help'));
  }

  /** Asks whether to use up the exchange item and the souls that the player gives. */
  onClickOK(): void {
    const { m_selectLeft: givenSouls, m_selectRight: gainedSouls, row: item } = this;
    if (!givenSouls || !gainedSouls) {
      prompt(givenSouls ? Text.CHOOSE_GAIN : Text.CHOOSE_GIFT);
      return;
    }
    const soul = itemRow(soulOf(givenSouls));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(
        ASK_TEXT,
        ResConfig.getTxtQulityColor(item.quality),
        item.name,
        ResConfig.getTxtQulityColor(soul?.quality ?? 1),
        soul?.name,
        countOf(givenSouls),
      ),
      okHandler: Callback.of(this, this.exchange),
    });
  }

  private exchange(): void {
    BagLogic.sendUseItem({
      itemID: this.row.id,
      itemNum: 1,
      selectItem: `${this.m_selectLeft},${this.m_selectRight}`,
    });
    this.closeInterface();
  }
}
