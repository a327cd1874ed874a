import { num } from '../../core/num';
import type { Reply } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { CityData } from '../CityData';

// Who holds the offices of the cities, as received from the server. `CitySimpleInfos` contains all offices by city, and
// `AllPlayerInfoMap` the office of each player.

/** Stores which office each player holds, after all offices were received. */
export function noteHolders(): void {
  const { CitySimpleInfos: cities, AllPlayerInfoMap: officeByPlayer } = CityData.inst;
  officeByPlayer.clear();
  cities.forEach(({ units: offices }, city) =>
    offices.forEach(({ playerUid }, index) => {
      const isHeldByPlayer = num(playerUid) > 0;
      if (isHeldByPlayer) officeByPlayer.set(num(playerUid), { cityId: city + 1, index });
    }),
  );
}

/** Stores a single office that has changed, or that the player has opened. */
export function updateSeat({ cityId, index, unit: office }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
  if (!office) return;
  const { CitySimpleInfos: cities, AllPlayerInfoMap: officeByPlayer, CityInfos: officesWithTeams } = CityData.inst;
  const city = cities[cityId - 1];
  if (city) {
    const previousHolder = num(city.units[index]?.playerUid);
    const newHolder = num(office.playerUid);
    const officeOfPrevious = officeByPlayer.get(previousHolder);
    // The server may already have sent the new office that the previous holder has taken: don't remove him from there.
    const isStillHere = officeOfPrevious?.cityId === cityId && officeOfPrevious.index === index;
    if (isStillHere) officeByPlayer.delete(previousHolder);
    const isHeldByPlayer = newHolder > 0;
    if (isHeldByPlayer) officeByPlayer.set(newHolder, { cityId, index });

    const offices = [...city.units];
    offices[index] = office;
    cities[cityId - 1] = { ...copyOf(city), units: offices };
  }

  // The window of the office reads the defending teams from here. After a change, they are missing until the window
  // requests them.
  officesWithTeams[cityId - 1] ??= [];
  officesWithTeams[cityId - 1][index] = office;
}
