import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { BagData } from '../items/BagData';
import type { DrumSpectrumDt, DrumSpectrumPartDt } from './DrumSpectrumDt';
import { unlockItemOf } from './scoreRules';
import { columnText } from '../core/columnText';

/** Which actions on the musical scores of the war drum are possible now. */
export class TempleData {
  static drumSpectrumDt: DrumSpectrumDt | null = null;

  private static unlockedPart(score: number): DrumSpectrumPartDt | undefined {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC)
      ? TempleData.drumSpectrumDt?.dts[score]
      : undefined;
  }

  /** Whether the player has unlocked a musical score. The first one needs no unlocking. */
  static hasActSpectrum(score: number): boolean {
    return !!TempleData.unlockedPart(score) && (score === 0 || !!TempleData.drumSpectrumDt!.signArr[score]);
  }

  /** Whether the player owns enough items to unlock a musical score. */
  static canSpectrumAct(score: number): boolean {
    if (score < 1 || !TempleData.unlockedPart(score) || TempleData.hasActSpectrum(score)) return false;
    return BagData.inst.getItemNum(unlockItemOf(score)) >= unlockItemsNeeded(score);
  }

  /** Whether the player can pay for one of the voices that are not activated yet. */
  static canDrumSpectrumAct(score: number): boolean {
    const part = TempleData.unlockedPart(score);
    return !!part?.row && part.acts.some((isActivated, voice) => !isActivated && canPay(voicePrice(part, voice)));
  }

  /** Whether all voices are activated and the player can pay for completing the step. */
  static canDrumSpectrumUp(score: number): boolean {
    const part = TempleData.unlockedPart(score);
    return !!part?.row && part.acts.every(Boolean) && canPay(part.row.upcost);
  }

  static checkSpectrumRedPoint(score: number): boolean {
    return (
      TempleData.canSpectrumAct(score) ||
      (TempleData.hasActSpectrum(score) &&
        (TempleData.canDrumSpectrumAct(score) || TempleData.canDrumSpectrumUp(score)))
    );
  }
}

export const unlockItemsNeeded = (score: number): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.ITEM, unlockItemOf(score))?.data);

/** The badge item that activates a voice of the next step. */
export function badgeOf({ row }: DrumSpectrumPartDt, place: number) {
  const badge = columnText(row, `item${place + 1}`).split(':')[1];
  return TemplateReader.getTemplateById(TemplateReader.ITEM, badge);
}

export const voicePrice = (part: DrumSpectrumPartDt, place: number): string => badgeOf(part, place)?.data ?? '';
