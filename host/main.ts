import { MainLogic } from './main-logic';

// One failed task must not take the user's messages and calls down with it.
process.on('unhandledRejection', (reason) => console.error('A task has failed:', reason));

new MainLogic();
