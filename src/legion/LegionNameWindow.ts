/*
 * Asks for a legion's name and tag in a dialog with two inputs and a price. The constructor fills
 * in labels, limits and price; a tap on `btn_ok` then runs `onOk`, which checks gold, name and tag
 * in that order and passes valid values to `send`, which subclasses implement. Gold is only
 * compared here, not deducted.
 */
import { NAME_RESTRICT } from '../core/cleanName';
import { ResConfig } from '../core/ResConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';

const NAME_TEXT = 601029;
const LETTERS_TEXT = 601248;
const LETTERS_LENGTH_TEXT = 601249;
/** Page of the controller `state` with a second input field and a price. */
const TWO_INPUTS = 1;

/** Input of a legion's name and its tag of three letters, with a price in gold. */
export abstract class LegionNameWindow extends QF_Window<'Common/Win2_InputMBox'> {
  /**
   * Field initialisers run right after `super()` returns, so `view` exists by then and the rest of
   * the constructor can already use both inputs.
   */
  protected readonly nameInput = this.view.getChild('text_title').getChild('title');
  protected readonly tagInput = this.view.getChild('text_input').getChild('title');

  constructor(title: TextId) {
    super('Common/Win2_InputMBox');
    this.setTitle({ nLanguageID: title });
    const { view, nameInput, tagInput } = this;
    const price = view.getChild('lab_res');
    view.setPage('state', TWO_INPUTS);
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    price.title = String(LegionData.LEGION_CREATE_NEED_ITEM_VALUE);
    view.getChild('lbl_title1').title = TemplateReader.getLanguageById(NAME_TEXT);
    view.getChild('lbl_title2').title = TemplateReader.getLanguageById(LETTERS_TEXT);
    nameInput.prompt = TemplateReader.getLanguageById(Text.LEGION_NAME_LENGTH);
    nameInput.restrict = NAME_RESTRICT;
    nameInput.maxLength = LegionData.LEGION_NAME_LENGTH_MAX;
    tagInput.prompt = TemplateReader.getLanguageById(LETTERS_LENGTH_TEXT);
    // Lower case may be typed too; `onOk` converts it.
    tagInput.restrict = 'a-zA-Z';
    tagInput.maxLength = LegionData.LEGION_FLAG_NAME_LENGTH_MAX;
    view.getChild('btn_cancel').onClick(this, this.closeInterface);
    view.getChild('btn_ok').onClick(this, this.onOk);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.blurInputs);
    return true;
  }

  /** When a confirmation window opens above this one, the inputs must not receive further keys. */
  private blurInputs(): void {
    // The event reports panels in general, so the inputs keep their focus unless the message box
    // is showing.
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_MESSAGEBOX)) return;
    this.nameInput.blur();
    this.tagInput.blur();
  }

  /** Sends name and tag if both have the right length and the player has enough gold. */
  private onOk(): void {
    // The capitals are also written back to the field, so the player sees the tag as it is sent,
    // even if a check below fails.
    const tag = (this.tagInput.text = this.tagInput.text.toUpperCase());
    // Removes inner spaces too: "Iron Wolves" is checked and sent as "IronWolves", with 10
    // characters. The field keeps what was typed.
    const name = this.nameInput.text.replace(/\s/g, '');
    // Spreading counts code points, so a character stored as a surrogate pair counts as 1, where
    // `name.length` would give 2.
    const { length: nameLength } = [...name];
    const { LEGION_NAME_LENGTH_MIN: shortest, LEGION_NAME_LENGTH_MAX: longest } = LegionData;
    const price = LegionData.LEGION_CREATE_NEED_ITEM_VALUE;
    const gold = GameDataConfig.RESOURCE_ID_GOLD;
    // Gold equal to the price is enough.
    if (CharData.getResValue(gold) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: gold, demandNum: price });
    else if (nameLength < shortest || nameLength > longest) prompt(Text.LEGION_NAME_LENGTH);
    else if (tag.length !== LegionData.LEGION_FLAG_NAME_LENGTH_MAX) prompt(LETTERS_LENGTH_TEXT);
    else this.send(name, tag);
  }

  /** Founds or renames the legion. */
  protected abstract send(name: string, tag: string): void;
}
