/** The app with live reload: `LOCALE=pl` for Polish, `PHONE=1` inside the emulated phone shell. */
import { spawn } from 'node:child_process';

const server = spawn('vite', ['dev', ...process.argv.slice(2)], { stdio: 'inherit' });
server.on('close', (code) => process.exit(code ?? 0));
