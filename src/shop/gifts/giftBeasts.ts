import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { GiftItem } from './CommonGiftDetailLogic';

// Beasts (mounts) that the player can activate or improve with the items of a gift.

export type HorseRow = RowOf<typeof TemplateReader.HORSE>;

const beasts = () => TemplateReader.getTemplateArray(TemplateReader.HORSE);

/** The first beast (a mount) that the player does not own and could activate with these items and those in his bag. */
export function godHorseCanActivity(items: readonly GiftItem[]): HorseRow | undefined {
  return beasts().find(({ id: beast, assembleItem }) => {
    // "type:id:count": the fragments that activate the beast.
    const [, neededItem, neededCount] = assembleItem.split(':').map(Number);
    const givenCount = items
      .filter(([, id]) => Number(id) === neededItem)
      .reduce((sum, [, , count]) => sum + Number(count), 0);
    const isOwned = beast in CharData.m_mountStar;
    return givenCount > 0 && !isOwned && CharData.getResValue(neededItem) + givenCount >= neededCount;
  });
}

/** The first beast whose stars these items can raise, and its current number of stars. */
export function godHorseCanStarUp(items: readonly GiftItem[]): [HorseRow, number] | undefined {
  const row = beasts().find(({ cost_star }) => items.some((item) => Number(item[1]) === cost_star));
  return row && [row, CharData.m_mountStar[row.id] ?? 0];
}
