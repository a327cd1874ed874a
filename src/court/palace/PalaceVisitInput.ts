/*
 * Lets the player write to the king once a day. `onDisplay` fills the rules and the input field
 * and registers the window with `SentTexts`, under the same key that finds an unconfirmed message.
 * `send` checks the player's own record in `GraceData` before it hands the text to `PalaceLogic`.
 */
import type { ComPublicData } from '../../core/ComPublicData';
import { rankName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { SentTexts } from '../../core/SentTexts';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PalaceData } from '../PalaceData';
import { PalaceLogic, kingMessageKey } from '../PalaceLogic';

const ONE_A_DAY_TEXT = 1106068;
const YOUR_RANK_TEXT = 1106069;
const MAY_RAISE_TEXT = 1106070;
const ALREADY_SENT_TEXT = 1106095;

/** Daily message of a minister or officer to the king. */
export class PalaceVisitInput extends QF_Window<'Palace/win_king_worship'> {
  constructor() {
    super('Palace/win_king_worship');
    this.view.getChild('btn_gift').onClick(this, this.send);
  }

  /**
   * Shows the rules for messages, and in the input field the player's last message, if it has not reached the server, or
   * a suggestion.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const rank = rankName(CharData.PosLv);
    const rules = [
      TemplateReader.getLanguageById(ONE_A_DAY_TEXT),
      TemplateReader.getLanguageById2(YOUR_RANK_TEXT, rank),
      TemplateReader.getLanguageById(MAY_RAISE_TEXT),
    ];
    const lines = this.view.getChild('lis_info');
    lines.setRenderer(this, (index: number, line: UiOf<'Palace/info_line'>) => {
      line.getChild('title').text = rules[index];
    });
    lines.numItems = rules.length;
    const suggestions = TemplateReader.getGameConfig(Setting.COURT_TIPS).split('|');
    // `Math.random()` stays below 1, so the index stays in range: with 4 suggestions, 0.99 gives
    // 3.96 and thus index 3.
    const suggestion = suggestions[Math.floor(Math.random() * suggestions.length)];
    // Only null or undefined leads to the suggestion.
    this.view.getChild('text_input').text = SentTexts.unconfirmedAt(kingMessageKey()) ?? suggestion;
    // Closes the window when the server has confirmed the message.
    SentTexts.closeOnArrival(this, kingMessageKey(), () => this.message);
    return true;
  }

  /**
   * Filtered anew at each read, so `SentTexts` and `send` get the text as it stands at that
   * moment, in the same form.
   */
  private get message(): string {
    return TemplateReader.filterDirtyWords(this.view.getChild('text_input').text);
  }

  private send(): void {
    const lastSentAt = PalaceData.inst.GraceData.mapGraceData[CharData.playerUid]?.begTime;
    // `begTime` is in milliseconds and is divided to get seconds: 5000 becomes 5. A missing record
    // or a time of 0 counts as not sent.
    const hasSentToday = !!lastSentAt && !CharData.isDayReset(lastSentAt / 1000);
    if (hasSentToday) {
      prompt(ALREADY_SENT_TEXT);
      return;
    }
    PalaceLogic.sendMessageToKing(this.message);
  }
}
