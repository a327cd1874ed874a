/** Next tribute of the campaign. Fields that end in `PID` hold the place of a city in the campaign. */
export class CityTributeRewardsData {
  rewards = '';
  needCityPID = 0;
  currCityPID = 0;
  lastRewardCityPID = 0;
}
