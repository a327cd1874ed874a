import { GameDataConfig as D } from '../../core/GameDataConfig';
import { readProps } from '../../core/readProps';
import { TemplateReader } from '../../core/TemplateReader';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { floatTexts } from '../city/floatTexts';
import { withTerritory } from '../rules';

const GAIN_TEXT = 702243;
const COUNT_UP_MS = 300;

export const boomRow = (level: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level);

/** What a level of prosperity gives all heroes for the attribute `key`. */
interface Bonus {
  key: string;
  flat: number;
  /** Percentage in ten-thousandths. */
  share: number;
}

/** The bonuses that the city's prosperity gives all heroes. The territory level raises them. */
export class ProsperityBonuses {
  constructor(private readonly view: UiOf<'Home/Combuildboom'>) {}

  /**
   * Shows the bonuses of a level of prosperity. After a new level, they count up from `oldLevel`, and the gains appear
   * as floating text.
   */
  updateAttr(territoryRate: number, oldLevel: number, level = oldLevel): void {
    const newBonuses = bonusesOf(level, territoryRate);
    const gains = bonusesOf(oldLevel, territoryRate).flatMap((oldBonus, index) =>
      this.showBonus(oldBonus, newBonuses[index] ?? oldBonus),
    );
    if (gains.length) floatTexts(gains, this.view.getChild('gra_xy').localToStage());
  }

  /** Shows a bonus, which counts up if it has risen. Returns texts for its gains, such as "Attack +10". */
  private showBonus({ key, flat, share }: Bonus, newBonus: Bonus): string[] {
    const texts = this.textsOf(key);
    if (!texts) return [];
    countUp(texts.flat, flat, newBonus.flat, String);
    countUp(texts.share, share, newBonus.share, percent);
    const gains: string[] = [];
    if (newBonus.flat > flat) gains.push(gainText(key, newBonus.flat - flat));
    if (newBonus.share > share) gains.push(gainText(key, percent(newBonus.share - share)));
    return gains;
  }

  /** The two texts for a bonus: for its absolute value, such as "120", and for its percentage. */
  private textsOf(key: string): { flat: UiObject; share: UiObject } | null {
    const { view } = this;
    switch (key) {
      case D.PROPENTY_TYPE_ATK:
        return { flat: view.getChild('text_atkdes1'), share: view.getChild('text_atkdes2') };
      case D.PROPENTY_TYPE_DEF:
        return { flat: view.getChild('text_defenddes1'), share: view.getChild('text_defenddes2') };
      case D.PROPENTY_TYPE_MAXHP:
        return { flat: view.getChild('text_blooddes1'), share: view.getChild('text_blooddes2') };
      default:
        return null;
    }
  }
}

/** Bonuses of a level of prosperity. `territoryRate` raises their absolute values, but not the percentages. */
function bonusesOf(level: number, territoryRate: number): Bonus[] {
  return readProps(boomRow(level)?.prop).map(({ key, share, flat }) => ({
    key,
    share,
    flat: withTerritory(flat, territoryRate),
  }));
}

/** A share in ten-thousandths as a percentage. */
const percent = (share: number) => `${share / 100}%`;

/** The gain of a bonus, such as "Attack +10". */
const gainText = (key: string, gain: number | string) =>
  `${TemplateReader.getPropertyToName(key)}${TemplateReader.getLanguageById(GAIN_TEXT)}${gain}`;

/** Shows a value on a text. If it has risen from `from` to `to`, the number counts up. */
function countUp(text: UiObject, from: number, to: number, format: (value: number) => string): void {
  text.text = format(from);
  if (to <= from) return;
  const shown = { value: from };
  Tween.to(shown, { value: to }, COUNT_UP_MS, Ease.linear).onUpdate = () => {
    if (!text.isDisposed) text.text = format(Math.floor(shown.value));
  };
}
