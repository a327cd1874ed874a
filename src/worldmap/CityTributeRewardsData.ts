/** The next tribute on the way, counted in places of the campaign. */
export class CityTributeRewardsData {
  rewards = '';
  needCityPID = 0;
  currCityPID = 0;
  lastRewardCityPID = 0;
}
