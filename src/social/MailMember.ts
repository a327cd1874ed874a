/*
 * Lets the player tick legion members and hands the ticked rows to a callback. `onDisplay` builds
 * the rows from the legion's data, and the ticks live in these rows until `confirm` passes them on
 * and closes the window. The caller has to set the callback with `onCallback` before the player
 * confirms, and again for each later use.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { type BoundArgs, Callback, type Fn } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import type { MailMemberData } from './mailRecords';

const ALL_TEXT = 1001014;
const ONLY_MEMBER_TEXT = 915;

interface Member {
  select: boolean;
  playerUID: number;
  playerName: string;
}

/** Window in which the player selects members of the legion. */
export class MailMember extends QF_Window<'Mail/MailMember'> {
  private rows: Member[] = [];
  private callback: Callback | null = null;

  constructor() {
    super('Mail/MailMember');
    const { view } = this;
    view.getChild('list_content').setVirtual();
    view.getChild('list_content').setRenderer(this, this.drawRow);
    view.getChild('btn_all_select').title = TemplateReader.getLanguageById(ALL_TEXT);
    view.getChild('btn_all_select').onSwitch(this, this.switchAll);
    view.getChild('btn_ok').title = TemplateReader.getLanguageById(Text.CONFIRM);
    view.getChild('btn_ok').onClick(this, this.confirm);
  }

  /** Sets the function that receives the selected rows. */
  onCallback<Method extends Fn>(owner: object, method: Method, args?: BoundArgs<Method>): void {
    this.callback = Callback.of(owner, method, args);
  }

  /** Lists all members of the legion except the player. */
  override onDisplay(record: MailMemberData): boolean {
    super.onDisplay(record);
    // A member starts ticked if `mapSelect` has the uid as a key, whatever its value. Sorting
    // compares just the first UTF-16 unit of the names, so "Zoe" (90) comes before "adam" (97),
    // and names with the same first letter keep the legion's order.
    this.rows = LegionData.inst.m_aryMember
      .filter(({ m_nUID }) => m_nUID !== CharData.playerUid)
      .map(({ m_nUID, m_strName }) => ({
        select: Object.hasOwn(record.mapSelect, m_nUID),
        playerUID: m_nUID,
        playerName: m_strName,
      }))
      .sort((a, b) => a.playerName.charCodeAt(0) - b.playerName.charCodeAt(0));
    this.draw();
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, this.draw);
    return true;
  }

  private draw(): void {
    this.view.getChild('list_content').numItems = this.rows.length;
    const warning = this.view.getChild('text_warning');
    warning.text = TemplateReader.getLanguageById(LegionData.isHaveLegion() ? ONLY_MEMBER_TEXT : Text.IN_NO_LEGION);
    // The text is shown only if no rows are left, which happens without a legion or when the
    // player is its sole member.
    warning.visible = !this.rows.length;
  }

  /** Draws a member with a checkbox. */
  private drawRow(index: number, item: UiOf<'Mail/member_row'>): void {
    const row = this.rows[index];
    item.setPage('c_line', index % 2);
    item.getChild('text_name').text = row.playerName;
    item.getChild('btn_select').selected = row.select;
    // Rows are reused, so an old switch handler would also flip the member shown here earlier.
    item.offAll(this);
    item.onSwitch(this, () => {
      // The tick is stored in the row's data first, because the checkbox may be reused for another
      // member after scrolling.
      row.select = !row.select;
      item.getChild('btn_select').selected = row.select;
    });
  }

  /** Selects all members, or none if all are selected. */
  private switchAll(): void {
    // With 3 of 5 ticked, one is still missing, so all 5 become ticked; the next switch finds none
    // missing and clears all.
    const select = this.rows.some((row) => !row.select);
    for (const row of this.rows) row.select = select;
    this.draw();
  }

  private confirm(): void {
    const { callback } = this;
    // Cleared before the call, so that a second confirmation cannot deliver twice and a callback
    // set during the call is kept.
    this.callback = null;
    callback?.runWith(this.rows.filter(({ select }) => select));
    this.closeInterface();
  }
}
