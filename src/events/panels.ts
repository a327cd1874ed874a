export { EscortCreateTeam } from './EscortCreateTeam';
export { EscortMain } from './EscortMain';
export { MainEvent } from './MainEvent';
export { TimeAxisInfo } from './TimeAxisInfo';
export { TimeAxisWindow } from './TimeAxisWindow';
