/** One command from a fresh clone to a running site. */
import { build, install, step } from './steps.mjs';

install();
build();
step('node dist/preview/main.js');
