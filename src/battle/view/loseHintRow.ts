import type { LoseHint } from './loseHints';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';

const HINT_NAME_TEXTS: Record<string, TextId> = {
  lvlimit: 108271,
  herolv: 107001,
  herostar: 107002,
  herorank: 107003,
  heroskill: 107004,
  herotalent: 107005,
  armylv: 107006,
  ridelv: 107007,
  buildingboom: Text.PROSPERITY,
  armynum: 107008,
  heronum: 107009,
  godweapen: 301014,
  equipment: 107010,
};

const BAR_ANIMATION_MS = 1000;
/** Percentages at which the bar of a hint gets its next colour. */
const BAR_COLOR_LIMITS = [25, 50, 75];
/** From this percentage on, the button to improve a value is inconspicuous. */
const GOOD_PERCENTAGE = 90;

/** Page numbers of the UI controller "c_color" of a hint's button. */
enum ButtonPage {
  BLUE,
  INCONSPICUOUS,
  GOLD,
}

export type HintRow = UiOf<'Battle/BattleFail.list_faildata_item'>;

/** Shows how near the player's value is to the recommended one, with a button to improve it. */
export function drawHint(row: HintRow, hint: LoseHint, isWeakest: boolean): void {
  row.getChild('txt_name0').text = TemplateReader.getLanguageById(HINT_NAME_TEXTS[hint.key] ?? 0);
  const bar = row.getChild('lod_0');
  bar.max = 100;
  Tween.clearAll(bar);
  Tween.to(bar, { value: hint.per }, BAR_ANIMATION_MS);
  // The bar has a colour for each limit that the value reaches.
  const color = BAR_COLOR_LIMITS.filter((limit) => hint.per >= limit).length;
  bar.setPage('c_change', color);

  row.setPage('c_first', isWeakest);
  const button = row.getChild('btn_0');
  if (hint.per >= GOOD_PERCENTAGE) button.setPage('c_color', ButtonPage.INCONSPICUOUS);
  else button.setPage('c_color', isWeakest ? ButtonPage.GOLD : ButtonPage.BLUE);
}
