export { FIRST_LORD, isLord } from '../../src/core/uids';
