import { CharData } from '../player/CharData';

/** The phantom cards at places that are open: "place,open,card,skin". */
export function wornCards(places: readonly string[]): object[] {
  return places.flatMap((place) => {
    const [, open, card] = place.split(',');
    const worn = open === 'true' && Number(card) > 0 ? CharData.getPhantomCardsByuid(Number(card)) : null;
    return worn ? [worn] : [];
  });
}

/** Whether a place is open and empty. */
export function hasFreePlace({ phantomInfo }: { phantomInfo: readonly string[] }): boolean {
  return phantomInfo.some((place) => place.split(',')[1] === 'true' && Number(place.split(',')[2]) === 0);
}
