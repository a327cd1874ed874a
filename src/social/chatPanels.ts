export { Chat } from './Chat';
export { ChatFun } from './ChatFun';
export { ComAnnounce } from './ComAnnounce';
