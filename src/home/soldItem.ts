/** Id of the item that a shop row sells. Its column `item` has the form "type:id:count". */
export const soldItem = ({ item }: { item: string }): number => Number(item.split(':')[1]);
