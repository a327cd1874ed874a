export { CrossCartoon } from './CrossCartoon';
export { CrossReport, CrossReportPointsDetails } from './CrossReport';
export { CrossSettlement } from './CrossSettlement';
export { CrossSupremacy } from './CrossSupremacy';
