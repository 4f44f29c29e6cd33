import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { chromium } from '@playwright/test'
import sharp from 'sharp'
import { createServer } from 'vite'
import testConfig from '../../playwright.config.ts'
import { pictures } from './pictures.ts'

const FRAMES_PER_SECOND = 30

const folder = join(import.meta.dirname, '../../public/static')
const wanted = process.argv.slice(2)
const isWanted = ({ path }: { path: string }) => !wanted.length || wanted.some(name => path.includes(name))

const server = await createServer({ cacheDir: 'node_modules/.vite-art', server: { hmr: false, watch: null }, logLevel: 'warn' })
await server.listen()
const address = `${server.resolvedUrls!.local[0]}scripts/art/sheet.html`
const browser = await chromium.launch(testConfig.use!.launchOptions)
const page = await browser.newPage({ deviceScaleFactor: 3 })
page.on('pageerror', error => console.error(error))

async function savePicture(file: string) {
  const shot = sharp(await page.screenshot({ omitBackground: true }))
  await (file.endsWith('.png') ? shot.png({ palette: true, effort: 10 }) : shot).toFile(file)
}

async function saveFilm(file: string, seconds: number) {
  const input = `-f image2pipe -framerate ${FRAMES_PER_SECOND} -i -`
  const colours =
    '-vf scale=720:-2:out_color_matrix=bt709 -pix_fmt yuv420p -colorspace bt709 -color_primaries bt709 -color_trc bt709'
  const coding = '-c:v libx264 -preset veryslow -crf 16 -movflags +faststart -bitexact'
  const ffmpeg = spawn('ffmpeg', [...`-v error -y ${input} ${colours} ${coding}`.split(' '), file], {
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  for (let frame = 0; frame < seconds * FRAMES_PER_SECOND; frame++) {
    await page.evaluate(
      time => {
        for (const animation of document.getAnimations()) {
          animation.pause()
          animation.currentTime = time
        }
      },
      (frame * 1000) / FRAMES_PER_SECOND,
    )
    ffmpeg.stdin.write(await page.screenshot())
  }
  ffmpeg.stdin.end()
  await once(ffmpeg, 'exit')
}

for (const { path, size, seconds } of pictures.filter(isWanted)) {
  const file = join(folder, path)
  mkdirSync(dirname(file), { recursive: true })
  await page.setViewportSize({ width: size[0], height: size[1] })
  await page.goto(`${address}?${encodeURIComponent(path)}`, { waitUntil: 'networkidle' })
  await (seconds ? saveFilm(file, seconds) : savePicture(file))
  console.log(path)
}

await browser.close()
await server.close()
