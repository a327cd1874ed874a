import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BagData } from '../BagData';
import type { Amount } from './amount';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const USE_SO_MANY_TEXT = 105626;

/** Base class of the windows that open boxes with the chosen rewards. */
export abstract class BoxWindow<out K extends ComponentName = AnyComponent> extends QF_Window<K> {
  protected abstract readonly amount: Amount;
  /** Item id of the boxes. */
  protected m_itemID = 0;
  protected m_nHaveNum = 0;
  /** Number of the player's boxes that he can open at once. */
  protected m_nCurMaxUseNum = 0;

  protected countBoxes(itemID: number): void {
    this.m_itemID = itemID;
    this.m_nHaveNum = BagData.inst.getItemNum(itemID);
    this.m_nCurMaxUseNum = Math.min(numberSetting(Setting.MOST_USED_AT_ONCE), this.m_nHaveNum);
  }

  protected override belongingsChanged(): void {
    this.countBoxes(this.m_itemID);
    if (!this.m_nHaveNum) return this.closeInterface();
    this.amount.follow(this.m_nCurMaxUseNum);
    this.update();
  }

  abstract update(step?: number): void;

  abstract onClickUse(): void;

  /** Opens all boxes that can be opened at once. Asks first if there are several. */
  onClickUseAll(): void {
    if (this.m_nHaveNum === 1) {
      this.useAll();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById2(USE_SO_MANY_TEXT, this.m_nCurMaxUseNum),
      popupID: MessageBoxID.BAG_USEALL,
      okHandler: Callback.of(this, this.useAll),
    });
  }

  private useAll(): void {
    this.amount.value = this.m_nCurMaxUseNum;
    this.onClickUse();
  }
}
