/**
 * Next tribute (reward for clearing cities) of the campaign. Fields that end in `PID` are indexes in
 * `WorldMapData.PreCityData`, which holds the cities in the order of the campaign. `lastRewardCityPID` is the index
 * after the last city with a tribute.
 */
export class CityTributeRewardsData {
  rewards = '';
  needCityPID = 0;
  currCityPID = 0;
  lastRewardCityPID = 0;
}
