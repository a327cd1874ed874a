import { itemName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Callback } from '../../../engine/Callback';
import { CharData } from '../../../player/CharData';
import { payOrSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import type { Mode } from './unitList';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const NOTHING_TO_RETURN_TEXT = 1106014;

/** Ids of the questions without and with a price, the `kind` in the request, and the id of the word for the units. */
const REBIRTH = {
  hero: { freeText: 1106010, paidText: 1106012, kind: 1, unitsText: 1012012 },
  troop: { freeText: 1106011, paidText: 1106013, kind: 2, unitsText: 1012013 },
} as const;

const FIRST_PRICED_GRADE = 3;

/** Asks whether to return a unit to its first level (rebirth), which may have a price and gives back the materials. */
export function askRebirth(mode: Mode, unit: HeroDataClass | ArmyClassData | null, PanelId: number): void {
  const { kind, unitsText } = REBIRTH[mode];
  if (!unit || unit.lv <= 1) {
    prompt(NOTHING_TO_RETURN_TEXT, TemplateReader.getLanguageById(unitsText));
    return;
  }
  const cost = rebirthPrice(unit);
  const requestRebirth = () => {
    if (!payOrSource(cost)) return;
    HeroData.rebirthUID = unit.uid;
    CampLogic.sendRebirthReq(kind, unit.uid);
  };
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: rebirthQuestion(mode, cost),
    cost,
    PanelId,
    okHandler: Callback.of(null, requestRebirth),
  });
}

/**
 * Price of resetting a unit to level 1 (rebirth), as "type:id:count"; empty if it is free. Grades above the last listed
 * one pay the last price.
 */
function rebirthPrice(unit: HeroDataClass | ArmyClassData): string {
  const isHero = unit instanceof HeroDataClass;
  const level: { rebirth?: unknown } | undefined = TemplateReader.getTemplateById(
    isHero ? TemplateReader.HEROLV : TemplateReader.ARMYLV,
    unit.lv,
  );
  const prices = splitPlaces(level?.rebirth);
  const grade = isHero ? unit.potential : unit.quality;
  const priceIndex = Math.max(grade - FIRST_PRICED_GRADE, 0);
  return prices[Math.min(priceIndex, prices.length - 1)] ?? '';
}

/** `cost` is "type:id:count"; empty if the rebirth is free. */
function rebirthQuestion(mode: Mode, cost: string): string {
  const { freeText, paidText } = REBIRTH[mode];
  if (!cost) return TemplateReader.getLanguageById(freeText);
  const [, id, count] = cost.split(':').map(Number);
  return TemplateReader.getLanguageById(paidText, [itemName(id), count, CharData.getResValue(id)]);
}
