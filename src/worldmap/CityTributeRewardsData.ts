/** Next tribute of the campaign. The cities are given by their place in the campaign. */
export class CityTributeRewardsData {
  rewards = '';
  needCityPID = 0;
  currCityPID = 0;
  lastRewardCityPID = 0;
}
