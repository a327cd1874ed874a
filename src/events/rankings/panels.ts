export { EveKingMissionRank } from './EveKingMissionRank';
export { GodHeroRank } from './GodHeroRank';
export { RMapRanking } from './RMapRanking';
