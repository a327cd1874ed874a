export { CrossCartoon } from './CrossCartoon';
export { CrossReport } from './CrossReport';
export { CrossReportPointsDetails } from './CrossReportPointsDetails';
export { CrossSettlement } from './CrossSettlement';
export { CrossSupremacy } from './CrossSupremacy';
