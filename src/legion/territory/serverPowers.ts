import { ManageBasis } from '../../core/ManageBasis';
import { CityData } from '../../worldmap/CityData';

export interface ServerPower {
  serviceID: number;
  /** Number of cities that the server's legions hold. */
  cityValue: number;
}

/** The servers of the season with their numbers of cities, in the order of their ids. */
export function serverPowers(): ServerPower[] {
  const seasons = ManageBasis.CrossServerLogic;
  const serversOfCities = [...CityData.inst.getAllCity().values()].map((city) =>
    seasons.getServiceIDByLegionID(city.m_nLegionID),
  );
  return Object.keys(seasons.mapServerInfo)
    .map(Number)
    .map((serviceID) => ({ serviceID, cityValue: serversOfCities.filter((server) => server === serviceID).length }));
}
