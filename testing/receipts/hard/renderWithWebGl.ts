export type Point = [x: number, y: number];

/** An image of a receipt without a background. */
export interface PrintedReceipt {
  pngBase64: string;
  /** The lower right corner of the paper, in millimeters from its center. */
  lowerRightMm: Point;
}

interface RenderInput {
  shaders: [string, string];
  receipts: PrintedReceipt[];
  photoSize: Point;
  photoMatrix: number[];
  blurVector?: Point;
  quality: number;
}

/** Renders the photo and returns it as a base64 text. Runs in the browser. */
export async function renderWithWebGl({
  shaders,
  receipts,
  photoSize,
  photoMatrix,
  blurVector,
  quality,
}: RenderInput): Promise<string> {
  const [width, height] = photoSize;
  const stripHeight = 1000;
  const gl = new OffscreenCanvas(width, stripHeight).getContext('webgl2')!;
  const program = gl.createProgram();
  for (const [index, kind] of [gl.VERTEX_SHADER, gl.FRAGMENT_SHADER].entries()) {
    const shader = gl.createShader(kind)!;
    gl.shaderSource(shader, shaders[index]!);
    gl.compileShader(shader);
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader)!);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  // biome-ignore lint/correctness/useHookAtTopLevel: this is a WebGL function, not a React hook
  gl.useProgram(program);
  const findUniform = gl.getUniformLocation.bind(gl, program);

  for (const [index, { pngBase64, lowerRightMm }] of receipts.entries()) {
    const receiptFile = await fetch(`data:image/png;base64,${pngBase64}`);
    gl.activeTexture(gl.TEXTURE0 + index);
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    const receiptImage = await createImageBitmap(await receiptFile.blob());
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, receiptImage);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    gl.uniform1i(findUniform(index === 0 ? 'print' : 'otherPrint'), index);
    gl.uniform2fv(findUniform(index === 0 ? 'end' : 'otherEnd'), lowerRightMm);
  }
  gl.uniformMatrix3fv(findUniform('toPhoto'), false, photoMatrix);
  gl.uniform2fv(findUniform('size'), photoSize);
  gl.uniform1f(findUniform('rows'), stripHeight);

  const photoCanvas = new OffscreenCanvas(width, height);
  const photoContext = photoCanvas.getContext('2d')!;
  for (let stripTop = 0; stripTop < height; stripTop += stripHeight) {
    gl.uniform1f(findUniform('top'), stripTop);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    photoContext.drawImage(gl.canvas, 0, stripTop);
  }
  // Draws the photo several times at slightly different positions, so that it looks blurred.
  photoContext.globalAlpha = 0.5;
  for (const offsetRatio of [1 / 7, 2 / 7, 4 / 7]) {
    if (blurVector)
      photoContext.drawImage(photoCanvas, blurVector[0] * offsetRatio, blurVector[1] * offsetRatio);
  }
  const jpegFile = await photoCanvas.convertToBlob({ type: 'image/jpeg', quality });
  const jpegBytes = new Uint8Array(await jpegFile.arrayBuffer());
  return btoa(Array.from(jpegBytes, (byte) => String.fromCharCode(byte)).join(''));
}
