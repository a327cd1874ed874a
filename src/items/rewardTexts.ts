import type { RewardItem } from './BagItem';

// Reward texts: "type:id:count[:owned]", separated by commas. For example, "3:10002:500" gives 500 items (3) with the id
// 10002.

export function ItemTemplateDataToArray(text: unknown): RewardItem[] {
  if (typeof text !== 'string' || !text) return [];
  return text.split(',').map((piece) => {
    const [itemType, itemID, count, owned] = piece.split(':');
    const item: RewardItem = { itemType, itemID, itemNum: Number(count) };
    if (owned !== undefined) item.owned = owned;
    return item;
  });
}

/**
 * Adds up rewards with the same item, and sorts them by item id. Each text is one reward; if it lists several, only
 * the first one counts.
 */
export function ClearUpItemArray(texts: string[]): string[] {
  const rewards = texts.flatMap((text) => ItemTemplateDataToArray(text).slice(0, 1));
  const sumById = new Map<number, RewardItem>();
  for (const reward of rewards) {
    const id = Number(reward.itemID);
    const sum = sumById.get(id);
    if (sum) sum.itemNum += reward.itemNum;
    else sumById.set(id, reward);
  }
  return [...sumById]
    .sort(([a], [b]) => a - b)
    .map(([, { itemType, itemID, itemNum }]) => `${itemType}:${itemID}:${itemNum}`);
}
