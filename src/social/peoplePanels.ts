export { PlayerInfos } from './PlayerInfos';
export { PlayerInfosCompare } from './PlayerInfosCompare';
export { TotalRank } from './TotalRank';
