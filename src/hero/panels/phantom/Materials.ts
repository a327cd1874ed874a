import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { type Card, qualityOf, uidOf } from './cards';

/** The two phantom cards out of which the player makes a new one. Both have the same quality. */
export class Materials {
  /** The chosen card in each slot. */
  readonly slots: [Card | null, Card | null] = [null, null];

  get cards(): Card[] {
    return this.slots.filter((card) => card !== null);
  }

  /** Quality of the chosen cards; 0 if none is chosen. */
  get quality(): number {
    const [card] = this.cards;
    return card ? qualityOf(card) : 0;
  }

  get isComplete(): boolean {
    return this.cards.length === this.slots.length;
  }

  /** Whether a card can be combined with the chosen one. */
  suits(card: Card): boolean {
    return !this.quality || qualityOf(card) === this.quality;
  }

  slotOf(card: Card): number {
    return this.slots.findIndex((material) => material && uidOf(material) === uidOf(card));
  }

  /** Puts a card into the first empty slot. */
  add(card: Card): void {
    this.slots[this.slots.indexOf(null)] = card;
  }

  clear(): void {
    this.slots.fill(null);
  }
}

/** Text such as "40%": the chance to make a phantom card of this quality. */
export function chanceOf(quality: number): string {
  // "quality:chance,…", with the chance in ten-thousandths.
  const chances = splitList(TemplateReader.getGameConfig(Setting.PHANTOM_CHANCES)).map((entry) =>
    entry.split(':').map(Number),
  );
  const [, chance] = chances.find(([target]) => target === quality) ?? [];
  return `${(chance ?? 0) / 100}%`;
}
