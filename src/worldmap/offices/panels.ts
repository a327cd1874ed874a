export { CityHeroShow } from './CityHeroShow';
export { WMapCityOfficer } from './WMapCityOfficer';
export { WMapCityOfficerMessage } from './WMapCityOfficerMessage';
export { WMapCityOfficerTab } from './WMapCityOfficerTab';
export { WMapCityOfficerTips } from './WMapCityOfficerTips';
export { WMapReputationMain } from './WMapReputationMain';
export { WMapReputationUp } from './WMapReputationUp';
