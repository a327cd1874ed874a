import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';

const MORE_BY_VIP_TEXT = 105383;

/**
 * The button that sweeps the stages of the endless trial up to the player's record: he passes them without battles. At
 * his record, the button resets the trial, so that he starts again from the first stage.
 */
export class BatchButton {
  constructor(private readonly view: UiOf<'FuBen/ChapterWJSL'>) {
    view.getChild('btn_batch').onClick(this, this.onClickReset);
  }

  private get progress() {
    return InstanceWJSLLogic.m_data!;
  }

  /** Draws the button. A red dot recommends the reset if the next stage is hard for the player. */
  show(isNextStageEasy: boolean): void {
    const { maxPass: record, canSweep } = this.progress;
    const resetsLeft = InstanceWJSLLogic.getResetCount();
    const button = this.view.getChild('btn_batch');
    if (canSweep) {
      button.title = TemplateReader.getLanguageById(Text.SWEEP);
      button.enabled = true;
      button.showRedPoint(true);
    } else {
      button.title = TemplateReader.getLanguageById(Text.RESET);
      button.enabled = record > 0 && resetsLeft > 0;
      button.showRedPoint(button.enabled && !isNextStageEasy);
    }
    const note = this.view.getChild('text_resetcount');
    note.visible = !canSweep;
    note.text = resetNote(resetsLeft);
  }

  private onClickReset(): void {
    const { canSweep: isBelowRecord, curPass, lastPassPower } = this.progress;
    const nextStage = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN)[curPass - 1];
    if (isBelowRecord) InstanceWJSLLogic.sendSweepAway();
    else if (nextStage) this.askBeforeReset(lastPassPower >= nextStage.power_show);
    else InstanceWJSLLogic.sendReset();
  }

  /** Asks the player before a reset while stages are ahead. `couldGoOn`: he is strong enough for the next one. */
  private askBeforeReset(couldGoOn: boolean): void {
    const resetOnce = () => {
      // After a reset the player is below his record, and can sweep.
      const { canSweep: wasResetMeanwhile } = this.progress;
      if (!wasResetMeanwhile) InstanceWJSLLogic.sendReset();
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(couldGoOn ? Text.COULD_GO_ON : Text.NEXT_STAGE_TOO_STRONG),
      okHandler: Callback.of(null, resetOnce),
    });
  }
}

/** Says how many resets are left today, or which VIP level allows more. */
function resetNote(resets: number): string {
  if (resets > 0) return TemplateReader.getLanguageById2(Text.RESETS_LEFT, resets);
  const vipResets = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.wjReset ?? 0;
  const betterLevel = TemplateReader.getTemplateArray(TemplateReader.VIP).find(({ wjReset }) => wjReset > vipResets);
  return betterLevel
    ? TemplateReader.getLanguageById2(MORE_BY_VIP_TEXT, betterLevel.id, TemplateReader.getLanguageById(Text.RESET))
    : TemplateReader.getLanguageById(Text.NO_ATTEMPT_LEFT);
}
