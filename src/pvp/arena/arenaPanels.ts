export { ArenaDFReport } from './ArenaDFReport';
export { ArenaLayer } from './ArenaLayer';
export { ArenaMain } from './ArenaMain';
export { ArenaRank } from './ArenaRank';
export { ArenaReport } from './ArenaReport';
export { ArenaShop } from './ArenaShop';
export { SportsInfo } from '../SportsInfo';
