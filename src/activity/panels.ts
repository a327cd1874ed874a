export { ActivityExchangeValue } from './ActivityExchangeValue';
export { ActivityDialog, ActivityDialog7, ActivityDialog8, ActivityDialog9, WelfareDialog } from './dialogs';
export { HolidayChangeWnd } from './HolidayChangeWnd';
