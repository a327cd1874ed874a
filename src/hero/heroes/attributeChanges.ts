import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { stage } from '../../engine/Stage';
import { changeText } from '../../player/props';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { PROPERTIES, SHARES } from './attributeNames';

type Values = Record<string, number>;

const GAIN = 0;
const LOSS = 1;

interface ChangeLine {
  des: string;
  /** `GAIN` or `LOSS`. */
  moveType: number;
}

/** The last arguments of `getAttributeChange`. Both powers are unused. */
type ChangeOptions = [power?: number, oldPower?: number, mode?: number, percentMode?: number];

/** Values of `mode` and `percentMode`. */
const SHOWS_DIFFERENCES = 0;
const ALL_PERCENTAGES = 1;

/**
 * Lines of text for changed attributes, such as "Attack +5": first the gains, then the losses. `mode`: 0 for the
 * differences, 1 for the new values. `percentMode`: 1 if all values are percentages.
 */
export function getAttributeChange(
  now: Values,
  before: Values,
  _power = 0,
  _oldPower = 0,
  mode = SHOWS_DIFFERENCES,
  percentMode = 0,
): ChangeLine[] {
  const showsDifferences = mode === SHOWS_DIFFERENCES;
  const lines = PROPERTIES.flatMap(([key, name]) => {
    const newValue = now[key] ?? 0;
    const value = showsDifferences ? newValue - (before[key] ?? 0) : newValue;
    if (!value) return [];
    const isPercentage = percentMode === ALL_PERCENTAGES || !!SHARES[key];
    const isLoss = showsDifferences && value < 0;
    return isLoss ? changeLine(name, -value, isPercentage, LOSS) : changeLine(name, value, isPercentage, GAIN);
  });
  return lines.sort(sortType);
}

function changeLine(name: TextId, size: number, isPercentage: boolean, moveType: number): ChangeLine {
  const des = changeText(TemplateReader.getLanguageById(name), sizeText(size, isPercentage), moveType === LOSS);
  return { des, moveType };
}

/** Percentages are stored in hundredths of a percent. */
const sizeText = (size: number, isPercentage: boolean): string =>
  isPercentage ? `${(size / 100).toFixed(1)}%` : ComFunConfig.frameValue(size);

/** Sorts gains before losses. */
export function sortType(a: ChangeLine, b: ChangeLine): number {
  return a.moveType - b.moveType;
}

/**
 * Shows changed attributes as floating text if the hero window is open. The text appears at a fixed place of this
 * window, or in the middle of the screen while the war god's window covers it. `options` are those of
 * `getAttributeChange`.
 */
export function getAttributeTips(now: Values | null | undefined, before: Values, ...options: ChangeOptions): void {
  const { PanelManage } = ManageBasis;
  if (!now || !PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI)) return;
  const aryItem = getAttributeChange(now, before, ...options);
  if (!aryItem.length) return;
  const isCovered = PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG);
  const heroWindow = isCovered ? null : PanelManage.getPanelById(PanelManageIdx.HERO_CAMP_UI, false);
  const place = heroWindow?.m_comBase?.findChild('g_attr_pos');
  // If the heroes' window is not open, the texts rise a little below the middle of the screen.
  const { x, y } = place?.localToStage() ?? { x: stage.width / 2, y: stage.height / 2 + 100 };
  CommonLabelController.addController({ strConName: 'Com_FloatText', strTxName: 'up', mapParam: { aryItem }, x, y });
}
